/*
 * Shows a card with a single button while the debug service says it is enabled, and nothing at all
 * otherwise. The button passes the request to that service and then changes its own label.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { DebugPrimeService } from '#app/features/rating/debug-prime-service';
import { UiButton } from '#app/shared/widgets/button/button';

/** For testers of debug builds: brings the rating prompt within reach. */
@Component({
  selector: 'debug-row',
  imports: [UiButton],
  template: `
    @if (debug.enabled()) {
      <section class="card">
        <header>
          <h2>ابزار آزمایش (فقط نسخه debug)</h2>
          <p>
            شمارنده را به یک قدم مانده به دیالوگ امتیاز می‌رساند و فاصله‌ها را برمی‌دارد. بعد یک جلسه مطالعه
            یا یک کار را تمام کن.
          </p>
        </header>
        <button ui-button variant="outline" block type="button" (click)="prime()">
          {{ done() ? 'انجام شد' : 'آماده کن' }}
        </button>
      </section>
    }
  `,
  styles: '.card { border: 1px dashed var(--color-border-strong); box-shadow: none; }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class DebugRow {
  protected readonly debug = inject(DebugPrimeService);
  /**
   * Only chooses the button's label. It is not set back while the component lives, and it does not
   * disable the button, so a second press calls the service again.
   */
  protected readonly done = signal(false);

  protected prime() {
    this.debug.prime();
    this.done.set(true);
  }
}
