import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { NavigationHistory } from '#app/core/navigation/navigation-history';
import { Icon } from '../icon/icon';

/** `glass` stands on pictures, `stage` takes its colours from the voice room. */
export type BackButtonTone = 'plain' | 'glass' | 'stage';

/** Goes back within the app, or to the fallback where the user came in right here. */
@Component({
  selector: 'app-back-button',
  imports: [Icon],
  templateUrl: './back-button.html',
  styleUrl: './back-button.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.data-tone]': 'tone()' },
})
export class BackButton {
  readonly fallback = input('/home');
  readonly label = input('بازگشت');
  readonly tone = input<BackButtonTone>('plain');
  private readonly history = inject(NavigationHistory);

  protected goBack() {
    this.history.back(this.fallback());
  }
}
