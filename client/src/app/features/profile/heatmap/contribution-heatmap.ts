/*
 * Lays the entries of one Jalali year out as months and derives the figures, texts and year
 * choices from them through computed signals. Pointer, focus and click events are handled once on
 * the host, which finds the day through the `data-day` of the element that was hit. A chosen year
 * or day is only emitted: the parent has to load the year and pass it back through `year` and
 * `entries`.
 */
import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import type { HeatmapEntry } from '#contract/analytics';
import { toPersianDigits } from '#contract/rules/digits';
import { formatJalaliWeekdayDate, jalaliMonthNames, weekdayLetters } from '#app/shared/persian/dates';
import { formatMinutesText } from '#app/shared/persian/durations';
import { Fa } from '#app/shared/persian/fa';
import { currentJalaliYear, toJalali } from '#app/shared/persian/jalali';
import { Icon } from '#app/shared/widgets/icon/icon';
import { figuresOf, type StudyDay, studyMonths, systemShare } from './heatmap-year';

const NO_STUDY = 'بدون مطالعه';

/** A year of study as twelve small months, with a pen dot for each day. It loads nothing itself. */
@Component({
  selector: 'app-contribution-heatmap',
  imports: [Fa, Icon],
  templateUrl: './contribution-heatmap.html',
  styleUrl: './contribution-heatmap.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    class: 'card',
    '(pointerover)': 'point($event)',
    '(pointerleave)': 'hovered.set(null)',
    '(focusin)': 'point($event)',
    '(focusout)': 'hovered.set(null)',
    '(click)': 'pick($event)',
  },
})
export class ContributionHeatmap {
  readonly entries = input<readonly HeatmapEntry[]>([]);
  /** The one that the entries belong to. */
  readonly year = input(currentJalaliYear());
  /** Another one that is on its way. */
  readonly chosen = input<number>();
  /** How many years before the current one can be chosen. */
  readonly yearsBack = input(2);
  readonly loading = input(false);
  readonly stale = input(false);
  /** Shows only the recent months, unless asked for all. */
  readonly compact = input(false);
  readonly recentMonths = input(3);
  readonly yearChange = output<number>();
  readonly dayPicked = output<Date>();

  protected readonly weekdayLetters = weekdayLetters;
  protected readonly minutesText = formatMinutesText;
  protected readonly dateText = formatJalaliWeekdayDate;
  protected readonly systemShare = systemShare;

  protected readonly hovered = signal<StudyDay | null>(null);
  protected readonly showAll = signal(false);

  /**
   * Rebuilt only when the year or its entries change. The figures count all twelve months of it,
   * also while `visibleMonths` shows just a few.
   */
  private readonly months = computed(() => studyMonths(this.year(), this.entries()));
  private readonly days = computed(() => this.months().flatMap(({ days }) => days));
  protected readonly figures = computed(() => figuresOf(this.days()));
  protected readonly totalText = computed(() => {
    const { totalMinutes } = this.figures();
    return totalMinutes ? formatMinutesText(totalMinutes) : 'بدون فعالیت';
  });
  protected readonly busiestText = computed(() => {
    const { busiest } = this.figures();
    if (!busiest) return '—';
    const { jd, jm } = toJalali(busiest.date);
    // `jm` counts from 1, the names from 0. The no-break space keeps day and month on one line.
    return `${toPersianDigits(jd)}\u00A0${jalaliMonthNames[jm - 1]}`;
  });
  protected readonly summary = computed(() => {
    const { activeDays, longestStreak } = this.figures();
    const days = `${activeDays} روز فعال در سال ${this.year()}؛ ${this.totalText()}`;
    return toPersianDigits(
      `${days}؛ بیشترین روزهای پیاپی ${longestStreak}؛ پرکارترین روز ${this.busiestText()}.`,
    );
  });

  /**
   * The current year and those before it, newest first: 1404 with `yearsBack` 2 gives 1404, 1403,
   * 1402. A shown year outside of these, such as 1400, is put in front so that it stays
   * selectable, which is why `oldest` and `newest` can't just take the ends.
   */
  protected readonly yearOptions = computed(() => {
    const newest = currentJalaliYear();
    const options = Array.from({ length: this.yearsBack() + 1 }, (_, i) => newest - i);
    return options.includes(this.year()) ? options : [this.year(), ...options];
  });
  protected readonly chosenYear = computed(() => this.chosen() ?? this.year());
  protected readonly oldest = computed(() => Math.min(...this.yearOptions()));
  protected readonly newest = computed(() => Math.max(...this.yearOptions()));

  protected readonly canCollapse = computed(() => this.compact() && this.recentMonths() < 12);
  protected readonly visibleMonths = computed(() => {
    if (!this.canCollapse() || this.showAll()) return this.months();
    const today = toJalali(new Date());
    // A past year ends with month 12, the current one with today's month. With 3 recent months,
    // month 5 gives `slice(2, 5)`, months 3 to 5; in month 2 the start is held at 0 and two months
    // are shown.
    const last = this.year() === today.jy ? today.jm : 12;
    return this.months().slice(Math.max(0, last - this.recentMonths()), last);
  });

  protected pickYear(year: number) {
    // Compared with the year on its way, not the shown one, so a second click doesn't ask for it
    // again.
    if (year !== this.chosenYear()) this.yearChange.emit(year);
  }

  protected cellLabel(day: StudyDay): string {
    return `${formatJalaliWeekdayDate(day.date)} — ${day.minutes ? formatMinutesText(day.minutes) : NO_STUDY}`;
  }

  /**
   * Between two cells no day is found, which clears the hovered one.
   */
  protected point({ target }: Event) {
    this.hovered.set(this.dayOf(target));
  }

  protected pick({ target }: Event) {
    const day = this.dayOf(target);
    if (!day) return;
    this.hovered.set(day);
    this.dayPicked.emit(day.date);
  }

  /**
   * Looks at the hit element alone and not at its parents, so `data-day` must be on the very
   * element that receives the event.
   */
  private dayOf(target: EventTarget | null): StudyDay | null {
    const key = target instanceof HTMLElement && target.dataset['day'];
    return (key && this.days().find(day => day.key === key)) || null;
  }
}
