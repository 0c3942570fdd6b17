import {
  afterNextRender,
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import type { CalendarEvent } from '#contract/calendar';
import { clockText, toPersianDigits } from '#contract/rules/digits';
import { weekdayNames } from '#app/shared/persian/dates';
import { isoDayKey, toJalali } from '#app/shared/persian/jalali';
import { addDays, weekStart } from '../calendar-dates';
import { CalendarItem } from '../calendar-item/calendar-item';
import { CalendarStore } from '../calendar-store';
import { topOf } from '../event-box';
import { keepChosenInSight } from '../in-sight';

/** How much of the time before now is in sight at first, in px. */
const BEFORE_NOW = 160;

/** A day or a week by the hour. The hours stand at the left, and the days run from there. */
@Component({
  selector: 'app-hours-view',
  imports: [CalendarItem],
  templateUrl: './hours-view.html',
  styleUrls: ['../view.css', './hours-view.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    role: 'region',
    tabindex: '0', // the arrow keys scroll it
    '[attr.aria-label]': "week() ? 'ساعت‌های هفته' : 'ساعت‌های روز'",
    '[class.of-week]': 'week()',
  },
})
export class HoursView {
  readonly week = input(false, { transform: booleanAttribute });
  readonly now = input.required<Date>();
  readonly dayChosen = output<Date>();
  readonly hourChosen = output<{ day: Date; hour: number }>();
  readonly eventChosen = output<CalendarEvent>();
  private readonly store = inject(CalendarStore);

  protected readonly hours = Array.from({ length: 24 }, (_, hour) => {
    return { hour, label: toPersianDigits(clockText(hour, 0)) };
  });
  protected readonly nowTop = computed(() => topOf(this.now()));
  private readonly dates = computed(() => {
    const selected = this.store.selectedDate();
    return this.week() ? weekdayNames.map((_, i) => addDays(weekStart(selected), i)) : [selected];
  });
  protected readonly days = computed(() =>
    this.dates().map((date, i) => {
      const timed = this.store.eventsOn(date).filter(({ isAllDay }) => !isAllDay);
      return {
        date,
        key: isoDayKey(date),
        name: weekdayNames[i],
        number: toJalali(date).jd,
        isToday: isoDayKey(date) === isoDayKey(this.now()),
        isChosen: isoDayKey(date) === isoDayKey(this.store.selectedDate()),
        // Of two at the same time the later one lies above.
        events: this.week() ? timed : timed.sort((a, b) => Date.parse(a.startAt) - Date.parse(b.startAt)),
      };
    }),
  );
  protected readonly allDayEvents = computed(() =>
    this.week() ? [] : this.store.eventsOn(this.store.selectedDate()).filter(({ isAllDay }) => isAllDay),
  );

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterNextRender(() => {
      const before = Math.min(BEFORE_NOW, nativeElement.clientHeight / 2); // a phone held sideways shows less
      nativeElement.scrollTop = Math.max(0, this.nowTop() - before);
    });
    keepChosenInSight();
  }
}
