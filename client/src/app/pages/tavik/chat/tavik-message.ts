/*
 * Presents one message and passes the wishes of the student on as outputs; it changes nothing in
 * the conversation itself. Its look follows from the message's role and state through the host
 * classes. Its own state is just whether the actions are open and whether a copy has just worked.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  inputBinding,
  output,
  signal,
} from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { copied } from '../copied';
import { plainReply } from './plain-reply';
import type { TavikChatMessage } from './tavik-chat-store';

/** What the student or the coach has said, and what can be done with it. */
@Component({
  selector: 'tavik-message',
  imports: [Icon, LazyPart],
  templateUrl: './tavik-message.html',
  styleUrl: './tavik-message.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    '[class.mine]': 'mine()',
    '[class.failed]': "message().state === 'failed'",
    '[class.recent]': 'recent()',
    '[class.open]': 'open()',
  },
})
export class TavikMessage {
  readonly message = input.required<TavikChatMessage>();
  /** Its actions always show. */
  readonly recent = input(false);
  readonly canRegenerate = input(false);
  readonly canEdit = input(false);
  /** While the coach is busy. */
  readonly locked = input(false);
  readonly retry = output<string>();
  readonly regenerate = output();
  readonly edit = output();
  readonly showAll = output();

  /**
   * The component that renders a reply is imported on demand. Both bindings are functions, so it
   * follows the content as it grows and learns when the reply is no longer partial.
   */
  protected readonly reply = lazyPart(
    () => import('../reply/ai-text'),
    module => module.AiText,
    inputBinding('text', () => this.message().content),
    inputBinding('partial', () => this.message().state === 'writing'),
  );
  protected readonly mine = computed(() => this.message().role === 'user');
  protected readonly open = signal(false);
  protected readonly copied = copied();

  protected copy() {
    const { content } = this.message();
    // A question is copied as it was typed, an answer without its markup. The promise is handed
    // over unawaited, as `copy` awaits it.
    void this.copied.copy(this.mine() ? content : plainReply(content));
  }

  /** Who selects words does not ask for the actions. */
  protected toggle() {
    // Without a selection object the comparison holds as well, so the actions still toggle.
    if (getSelection()?.isCollapsed !== false) this.open.update(open => !open);
  }
}
