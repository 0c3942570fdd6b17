/*
 * Builds a small grid for each month of the Jalali year that holds the store's selected date, with
 * marks for busy days and for today. A chosen month leaves through the output as a number, and the
 * store is not changed here.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output } from '@angular/core';
import { jalaliMonthNames, weekdayLetters } from '#app/shared/persian/dates';
import { isoDayKey, toJalali } from '#app/shared/persian/jalali';
import { monthDays } from '#app/shared/persian/month-days';
import { CalendarStore } from '../calendar-store';
import { keepChosenInSight } from '../in-sight';

@Component({
  selector: 'app-year-view',
  templateUrl: './year-view.html',
  styleUrl: './year-view.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class YearView {
  private readonly store = inject(CalendarStore);
  /** From 1 to 12. */
  readonly monthChosen = output<number>();
  protected readonly letters = weekdayLetters;
  private readonly selected = computed(() => toJalali(this.store.selectedDate()));

  protected readonly yearMonths = computed(() => {
    const today = isoDayKey(this.store.today());
    return jalaliMonthNames.map((name, i) => {
      // Names are indexed from 0 and months counted from 1, so index 0 asks for month 1.
      const { leadIn, days } = monthDays(this.selected().jy, i + 1);
      return {
        name,
        isChosen: i + 1 === this.selected().jm,
        leadIn: Array.from({ length: leadIn }),
        days: days.map(date => {
          return { isBusy: this.store.eventsOn(date).length > 0, isToday: isoDayKey(date) === today };
        }),
      };
    });
  });

  constructor() {
    // Belongs in the constructor, since it injects the host element and the store.
    keepChosenInSight();
  }
}
