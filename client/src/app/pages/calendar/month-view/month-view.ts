/*
 * Lays out the Jalali month of the store's selected date as day cells, each with a few of its
 * events and a count of the rest. The grid is derived from the store, so choosing another date
 * there rebuilds it. goTo moves a local current day, and the store hears of it only when the move
 * enters another month.
 */
import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, output } from '@angular/core';
import type { CalendarEvent } from '#contract/calendar';
import { formatJalaliWeekdayDate, weekdayLetters } from '#app/shared/persian/dates';
import { isoDayKey, type JalaliDate, jalaliToDate, toJalali } from '#app/shared/persian/jalali';
import { monthDays } from '#app/shared/persian/month-days';
import { DayKeys } from '#app/shared/widgets/jalali-calendar/day-keys';
import { CalendarItem } from '../calendar-item/calendar-item';
import { CalendarStore } from '../calendar-store';
import { keepChosenInSight } from '../in-sight';

const MAX_SHOWN = 3;

@Component({
  selector: 'app-month-view',
  imports: [CalendarItem, DayKeys],
  templateUrl: './month-view.html',
  styleUrls: ['../view.css', './month-view.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MonthView {
  private readonly store = inject(CalendarStore);
  readonly dayChosen = output<Date>();
  readonly eventChosen = output<CalendarEvent>();
  protected readonly letters = weekdayLetters;
  /** The day that the Tab key reaches. */
  protected readonly current = linkedSignal(() => toJalali(this.store.selectedDate()));

  protected readonly monthGrid = computed(() => {
    // Days are compared by key, because two Date objects for one day are never equal by ===.
    const [selected, today] = [this.store.selectedDate(), this.store.today()].map(isoDayKey);
    const { jy, jm } = toJalali(this.store.selectedDate());
    const { leadIn, days } = monthDays(jy, jm);
    const cells = days.map((date, i) => {
      // With five events on a day, three are listed and more is 2; with three or fewer, more is 0.
      const [key, events] = [isoDayKey(date), this.store.eventsOn(date)];
      return {
        date,
        number: i + 1,
        label: formatJalaliWeekdayDate(date),
        events: events.slice(0, MAX_SHOWN),
        more: Math.max(0, events.length - MAX_SHOWN),
        isToday: key === today,
        isSelected: key === selected,
      };
    });
    return { leadIn: Array.from({ length: leadIn }), cells };
  });

  constructor() {
    keepChosenInSight();
  }

  protected goTo(day: JalaliDate) {
    // Has to be read before current is set, or both months would be the same.
    const isOtherMonth = day.jm !== this.current().jm;
    this.current.set(day);
    // The new selected date rebuilds the grid and resets current through its linkedSignal.
    if (isOtherMonth) this.store.selectDate(jalaliToDate(day.jy, day.jm, day.jd));
  }
}
