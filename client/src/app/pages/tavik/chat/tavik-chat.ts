/*
 * Frames the chat as the tab panel that `tab-chat` labels, and on a fresh start empties the store
 * and lowers its `asking` flag.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { ConfirmDialog } from '#app/shared/widgets/confirm-dialog/confirm-dialog';
import { TavikChatStore } from './tavik-chat-store';
import { TavikComposer } from './tavik-composer';
import { TavikLog } from './tavik-log';

@Component({
  selector: 'app-tavik-chat',
  imports: [ConfirmDialog, TavikComposer, TavikLog],
  templateUrl: './tavik-chat.html',
  styles: ':host { display: flex; flex: 1; flex-direction: column; min-height: 0 }',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { id: 'panel-chat', role: 'tabpanel', 'aria-labelledby': 'tab-chat' },
})
export class TavikChat {
  /**
   * Not provided here: it comes from a provider further up, which decides how long the
   * conversation lives.
   */
  private readonly store = inject(TavikChatStore);
  protected readonly asking = signal(false);

  protected startFresh() {
    this.store.clear();
    this.asking.set(false);
  }
}
