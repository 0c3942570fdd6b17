import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { formatJalaliWeekdayDate, jalaliMonthNames, weekdayLetters } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { isoDayKey, toJalali } from '#app/shared/persian/jalali';
import { dayInMonth, monthDays, readDay } from '#app/shared/persian/month-days';
import { Icon } from '../icon/icon';
import { DayKeys } from './day-keys';

type Mode = 'day' | 'month' | 'year';
const BLOCK = 12;

/** A month of days to pick one from, with ways to other months and years. It opens on the chosen day, or today. */
@Component({
  selector: 'app-jalali-calendar',
  imports: [DayKeys, Fa, Icon],
  templateUrl: './jalali-calendar.html',
  styleUrl: './jalali-calendar.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class JalaliCalendar {
  /** The chosen day as yyyy-mm-dd, or empty. */
  readonly value = input('');
  readonly clearable = input(false);
  /** The Tab key reaches one day, and the arrow keys lead to the others. */
  readonly arrowKeys = input(false, { transform: booleanAttribute });
  /** A year with which a page of twelve years begins. */
  readonly firstYear = input(0);
  /** What the buttons beside the head are called, to go back and on. */
  readonly stepLabels = input<Record<Mode, readonly [string, string]>>({
    day: ['قبلی', 'بعدی'],
    month: ['قبلی', 'بعدی'],
    year: ['قبلی', 'بعدی'],
  });
  /** A day as yyyy-mm-dd, or empty when it was cleared. */
  readonly picked = output<string>();

  protected readonly mode = signal<Mode>('day');
  /** The day to begin with, in the month that is shown. */
  protected readonly shown = linkedSignal(() => toJalali(readDay(this.value()) ?? new Date()));
  protected readonly viewYear = computed(() => this.shown().jy);
  protected readonly viewMonth = computed(() => this.shown().jm);
  protected readonly months = jalaliMonthNames;
  protected readonly dayLabels = weekdayLetters;

  protected readonly dayGrid = computed(() => {
    const { leadIn, days } = monthDays(this.viewYear(), this.viewMonth());
    const chosen = readDay(this.value());
    const [selected, today] = [chosen && isoDayKey(chosen), isoDayKey(new Date())];
    const cells = days.map((date, i) => {
      const key = isoDayKey(date);
      const text = formatJalaliWeekdayDate(date);
      return { key, number: i + 1, text, isSelected: key === selected, isToday: key === today };
    });
    const weeks = Array.from({ length: Math.ceil((leadIn + days.length) / 7) }, (_, week) =>
      cells.slice(Math.max(0, 7 * week - leadIn), 7 * week - leadIn + 7),
    );
    return { blank: Array.from({ length: leadIn }), weeks };
  });
  protected readonly yearGrid = computed(() => {
    const offset = this.firstYear() % BLOCK;
    const start = Math.floor((this.viewYear() - offset) / BLOCK) * BLOCK + offset;
    return Array.from({ length: BLOCK }, (_, i) => start + i);
  });

  protected step(direction: 1 | -1) {
    const months = { day: 1, month: 12, year: 12 * BLOCK }[this.mode()];
    this.show(this.viewYear(), this.viewMonth() + direction * months);
  }

  protected pickMonth(month: number) {
    this.show(this.viewYear(), month);
    this.mode.set('day');
  }

  protected pickYear(year: number) {
    this.show(year, this.viewMonth());
    this.mode.set('month');
  }

  protected pickToday() {
    this.picked.emit(isoDayKey(new Date()));
  }

  private show(jy: number, jm: number) {
    this.shown.update(({ jd }) => dayInMonth(jy, jm, jd));
  }
}
