/*
 * Shows a day as a Jalali date in a field and opens a calendar to choose another. The value stays
 * a Gregorian string throughout, and only the text on display is converted. Whether the calendar
 * is open is not kept apart: it is open exactly while `place` holds a position.
 */
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { popupPlace } from '#app/shared/modals/popup-place';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { formatJalaliDate } from '#app/shared/persian/dates';
import { readDay } from '#app/shared/persian/month-days';
import { Icon } from '../icon/icon';
import { JalaliCalendar } from '../jalali-calendar/jalali-calendar';
import { Backdrop } from '../sheet/backdrop';

export const CALENDAR_SIZE = { width: 264, height: 330, edge: 8 };

/** The field for one day: `<app-jalali-datepicker [(value)]="birthDate" />`. */
@Component({
  selector: 'app-jalali-datepicker',
  imports: [Backdrop, Icon, JalaliCalendar, Modal, Overlay],
  templateUrl: './jalali-datepicker.html',
  styleUrl: './jalali-datepicker.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class JalaliDatepicker {
  /** A Gregorian day as yyyy-mm-dd, or empty. */
  readonly value = model('');
  readonly placeholder = input('انتخاب تاریخ');
  readonly clearable = input(false, { transform: booleanAttribute });

  /**
   * Empty for a value that is no date, such as 2025-02-30, just as for none.
   */
  protected readonly display = computed(() => {
    const day = readDay(this.value());
    return day ? formatJalaliDate(day) : '';
  });
  /** Where the calendar stands while it is open. */
  protected readonly place = signal<ReturnType<typeof popupPlace> | null>(null);
  private readonly field = viewChild.required<ElementRef<HTMLElement>>('field');

  protected toggle() {
    if (this.place()) return this.close();
    const viewport = { width: innerWidth, height: innerHeight };
    // Measured at each opening, since the field may have moved by scrolling or resizing since the
    // last one.
    this.place.set(popupPlace(this.field().nativeElement.getBoundingClientRect(), viewport, CALENDAR_SIZE));
  }

  protected close() {
    this.place.set(null);
  }

  /**
   * An empty day, from clearing, takes the same way: it empties the value and closes the calendar.
   */
  protected pick(day: string) {
    this.value.set(day);
    this.close();
  }
}
