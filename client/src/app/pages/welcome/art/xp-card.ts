/*
 * Holds sample progress for the welcome slides, three figures and four badges, all written here
 * and none taken from an account.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Xp } from '#app/shared/widgets/xp/xp';

@Component({
  selector: 'xp-card',
  imports: [Icon, Xp],
  templateUrl: './xp-card.html',
  styleUrls: ['./paper.css', './xp-card.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class XpCard {
  /**
   * The values are strings already in Persian digits, so they need no conversion like the days of
   * the month card.
   */
  protected readonly figures = [
    { value: '۱۲', label: 'سطح' },
    { value: '۲۴', label: 'نشان' },
    { value: '۳', label: 'رتبه' },
  ];
  protected readonly badges = [
    { icon: 'trophy', title: 'جام', tint: 'warning' },
    { icon: 'streak', title: 'استریک', tint: 'orange' },
    { icon: 'target', title: 'هدف', tint: 'success' },
    { icon: 'open-book', title: 'مطالعه', tint: 'primary-text' },
  ];
}
