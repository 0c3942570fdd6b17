import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { HomeWidgetSync } from '#app/features/timer/widget/home-widget-sync';
import type { WidgetStatus } from '#app/features/timer/widget/widget-bridge';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Brings the widget to the phone's home screen, where there is one. */
@Component({
  selector: 'widget-row',
  imports: [Icon, UiButton],
  templateUrl: './widget-row.html',
  styleUrl: './widget-row.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WidgetRow {
  private readonly widget = inject(HomeWidgetSync);
  protected readonly status = signal<WidgetStatus | null>(null);
  protected readonly message = signal('');
  protected readonly guide = signal(false);
  /** A sample week, of which four days are done and the fifth is today. */
  protected readonly week = ['ش', 'ی', 'د', 'س', 'چ', 'پ', 'ج'];

  constructor() {
    void this.widget.status().then(status => this.status.set(status));
  }

  protected async add({ pinSupported }: WidgetStatus) {
    this.guide.set(false);
    const asked = pinSupported && (await this.widget.requestPin());
    this.message.set(asked ? 'گوشی از تو تأیید می‌گیرد؛ آن را بپذیر.' : '');
    this.guide.set(!asked);
  }
}
