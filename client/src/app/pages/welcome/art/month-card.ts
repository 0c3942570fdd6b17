/*
 * Holds the fixed contents of a sample month for the welcome slides; no calendar is read.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { Icon } from '#app/shared/widgets/icon/icon';

/** A planned month. */
@Component({
  selector: 'month-card',
  imports: [Icon],
  templateUrl: './month-card.html',
  styleUrls: ['./paper.css', './month-card.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MonthCard {
  protected readonly letters = ['ش', 'ی', 'د', 'س', 'چ', 'پ'];
  /**
   * The index starts at 0, so each day is index + 1. Day 8 is today and 2, 5, 9 and 12 are
   * planned; no day is both.
   */
  protected readonly days = Array.from({ length: 12 }, (_, index) => ({
    text: toPersianDigits(index + 1),
    today: index + 1 === 8,
    planned: [2, 5, 9, 12].includes(index + 1),
  }));
}
