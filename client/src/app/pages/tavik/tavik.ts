import { ChangeDetectionStrategy, Component, computed, effect, inject, signal } from '@angular/core';
import { TavikApiService } from '#app/features/tavik/tavik-api-service';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { PartPlaceholder } from '#app/shared/widgets/lazy-part/part-placeholder';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { TavikChat } from './chat/tavik-chat';
import { TavikChatStore } from './chat/tavik-chat-store';
import { ReportStore } from './report/report-store';

const RETRY_MS = 5000;

/** In the order in which they are shown. */
const tabs = [
  { key: 'chat', name: 'گفت‌وگو' },
  { key: 'exam', name: 'آزمون' },
  { key: 'report', name: 'گزارش' },
  { key: 'export', name: 'خروجی' },
] as const;
type Tab = (typeof tabs)[number]['key'];

/** The coach. The conversation and the report live as long as the page. */
@Component({
  selector: 'app-tavik',
  imports: [LazyPart, PartPlaceholder, Tabs, TavikChat],
  templateUrl: './tavik.html',
  styleUrl: './tavik.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  providers: [ReportStore, TavikChatStore],
  host: { '[class.chat-mode]': 'chatMode()' },
})
export class Tavik {
  private readonly api = inject(TavikApiService);
  protected readonly status = this.api.status;
  protected readonly live = this.api.live;

  protected readonly exam = lazyPart(
    () => import('./exam/exam-tab'),
    module => module.ExamTab,
  );
  protected readonly report = lazyPart(
    () => import('./report/report-tab'),
    module => module.ReportTab,
  );
  protected readonly export = lazyPart(
    () => import('./export/export-panel'),
    module => module.ExportPanel,
  );

  protected readonly tabNames = tabs.map(({ name }) => name);
  protected readonly tabIds = tabs.map(({ key }) => `tab-${key}`);
  protected readonly panelIds = tabs.map(({ key }) => `panel-${key}`);
  protected readonly place = signal(0);
  protected readonly tab = computed((): Tab => tabs[this.place()]!.key);
  /** The conversation scrolls by itself, between the header and the field. */
  protected readonly chatMode = computed(() => this.live() && this.tab() === 'chat');

  constructor() {
    this.api.ensureStatus();
    // Without the status the page has nothing to show, so a failed request is not the end of it.
    effect(onCleanup => {
      if (this.status()) return;
      const retry = setInterval(() => this.api.ensureStatus(), RETRY_MS);
      onCleanup(() => clearInterval(retry));
    });
  }
}
