/*
 * Gives its template the store page and rating services, and opens the app's page in the store. A
 * flag marks the time in which the page is being opened.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { StoreRatingPromptService } from '#app/features/rating/store-rating-prompt-service';
import { StorePageService } from '#app/features/store/store-page-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';

/** The app in the store that installed it: to be rated and looked at. */
@Component({
  selector: 'store-rows',
  imports: [Icon, UiButton],
  templateUrl: './store-rows.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StoreRows {
  protected readonly store = inject(StorePageService);
  protected readonly rating = inject(StoreRatingPromptService);
  protected readonly opening = signal(false);

  protected async openPage() {
    // Set before the await below, the flag makes a second tap return here, so the page is not
    // asked for twice.
    if (this.opening()) return;
    this.opening.set(true);
    await this.store.openAppDetails('settings');
    this.opening.set(false);
  }
}
