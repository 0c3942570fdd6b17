/*
 * Shows the server's maintenance message and lets the user ask whether the work is over. check
 * calls refresh on the config service: if maintenance still holds, stillDown is set, otherwise the
 * router goes to the start page.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { AppConfigService } from '#app/core/config/app-config-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { WrenchFigure } from './wrench-figure';

/** Stands in for the app while the server is being worked on. It asks again only when the user does. */
@Component({
  selector: 'app-maintenance',
  imports: [Spinner, UiButton, WrenchFigure],
  templateUrl: './maintenance.html',
  styleUrl: './maintenance.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Maintenance {
  private readonly server = inject(AppConfigService);
  private readonly router = inject(Router);

  /**
   * Only a missing message falls back to the built-in text; an empty one from the server is kept.
   */
  readonly message = computed(
    () =>
      this.server.maintenance().message ??
      'کتاوو موقتاً برای به‌روزرسانی در دسترس نیست. کمی بعد دوباره تلاش کنید.',
  );
  readonly checking = signal(false);
  readonly stillDown = signal(false);

  check() {
    this.checking.set(true);
    this.stillDown.set(false);
    this.server.refresh().subscribe(({ maintenance }) => {
      this.checking.set(false);
      // replaceUrl puts the start page in place of this one in the history, so the back button
      // does not return here.
      if (maintenance.enabled) this.stillDown.set(true);
      else void this.router.navigateByUrl('/', { replaceUrl: true });
    });
  }
}
