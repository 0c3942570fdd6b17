import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TavikApiService } from '#app/features/tavik/tavik-api-service';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { TavikChat } from './chat/tavik-chat';
import { TavikChatStore } from './chat/tavik-chat-store';

/** In the order in which they are shown. */
const tabs = [{ key: 'chat', name: 'گفت‌وگو' }] as const;
type Tab = (typeof tabs)[number]['key'];

/** The coach. The conversation lives as long as the page. */
@Component({
  selector: 'app-tavik',
  imports: [Tabs, TavikChat],
  templateUrl: './tavik.html',
  styleUrl: './tavik.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  providers: [TavikChatStore],
  host: { '[class.chat-mode]': 'chatMode()' },
})
export class Tavik {
  private readonly api = inject(TavikApiService);
  protected readonly status = this.api.status;
  protected readonly live = this.api.live;

  protected readonly tabNames = tabs.map(({ name }) => name);
  protected readonly tabIds = tabs.map(({ key }) => `tab-${key}`);
  protected readonly panelIds = tabs.map(({ key }) => `panel-${key}`);
  protected readonly place = signal(0);
  protected readonly tab = computed((): Tab => tabs[this.place()]!.key);
  /** The conversation scrolls by itself, between the header and the field. */
  protected readonly chatMode = computed(() => this.live() && this.tab() === 'chat');

  constructor() {
    this.api.ensureStatus();
  }
}
