/*
 * Declares a stateless landing-page panel: its template gets one fixed list of texts plus shared
 * widgets and motion directives, and nothing comes in or goes out through the class.
 */
import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';
import { RouterLink } from '@angular/router';
import { FillOnView } from '#app/shared/motion/fill-on-view';
import { Reveal } from '#app/shared/motion/reveal';
import { UiButton } from '#app/shared/widgets/button/button';
import { Xp } from '#app/shared/widgets/xp/xp';

/** What keeps a student going: XP, levels, badges and the streak, on a sample card. */
@Component({
  selector: 'app-progress-panel',
  imports: [FillOnView, Reveal, RouterLink, UiButton, Xp],
  templateUrl: './progress.html',
  styleUrl: './progress.css',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProgressPanel {
  /**
   * Protected still lets the template read the list, while code outside the class cannot.
   */
  protected readonly perks = [
    'امتیاز XP و سطح‌بندی پویا',
    'نشان‌ها و دستاوردهای متنوع',
    'استریک روزانه و یادآور مطالعه',
    'جدول برترین‌ها و رقابت دوستانه',
  ];
}
