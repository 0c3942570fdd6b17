import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';
import { ThemeAsset } from '#app/shared/season/theme-asset/theme-asset';

/** What the start button wears on feast days and before exams. */
@Component({
  selector: 'app-occasion-badge',
  imports: [ThemeAsset],
  template: `
    @if (occasion(); as today) {
      <i [attr.data-occasion]="today.occasion.id">
        <app-theme-asset [key]="today.occasion.key" [width]="26" [height]="26" />
      </i>
    }
  `,
  styleUrl: './occasion-badge.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'aria-hidden': 'true' },
})
export class OccasionBadge {
  protected readonly occasion = inject(SeasonalThemeService).occasion;
}
