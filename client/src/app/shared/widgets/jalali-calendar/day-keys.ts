import { afterNextRender, Directive, ElementRef, inject, Injector, model } from '@angular/core';
import { type JalaliDate, jalaliMonthLength, jalaliToDate, toJalali } from '#app/shared/persian/jalali';
import { dayInMonth, weekdayOf } from '#app/shared/persian/month-days';

/** Where a key leads from a day, in weeks that run from right to left. Null for other keys. */
export function dayForKey(key: string, { jy, jm, jd }: JalaliDate): JalaliDate | null {
  const later = (days: number) => toJalali(jalaliToDate(jy, jm, jd + days));
  const weekday = weekdayOf(jalaliToDate(jy, jm, jd));
  switch (key) {
    case 'ArrowLeft':
      return later(1);
    case 'ArrowRight':
      return later(-1);
    case 'ArrowDown':
      return later(7);
    case 'ArrowUp':
      return later(-7);
    case 'Home': // of the week, as far as it is on show
      return { jy, jm, jd: Math.max(1, jd - weekday) };
    case 'End':
      return { jy, jm, jd: Math.min(jalaliMonthLength(jy, jm), jd - weekday + 6) };
    case 'PageUp':
      return dayInMonth(jy, jm - 1, jd);
    case 'PageDown':
      return dayInMonth(jy, jm + 1, jd);
    default:
      return null;
  }
}

/**
 * Leads through the days of a month by keyboard, and on into other months. The Tab key reaches one day only: its
 * owner gives that one the tabindex 0 and the others -1.
 *
 *     <div [(appDayKeys)]="day">
 *       <button [tabIndex]="day().jd === 1 ? 0 : -1">۱</button>
 */
@Directive({ selector: '[appDayKeys]', host: { '(keydown)': 'move($event)' } })
export class DayKeys {
  readonly day = model.required<JalaliDate>({ alias: 'appDayKeys' });
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected move(event: KeyboardEvent) {
    const isOnDay = (event.target as HTMLElement).matches('[tabindex]');
    if (!isOnDay || event.altKey || event.ctrlKey || event.metaKey) return;
    const day = dayForKey(event.key, this.day());
    if (!day) return;
    event.preventDefault();
    this.day.set(day);
    afterNextRender(() => this.host.querySelector<HTMLElement>('[tabindex="0"]')?.focus(), {
      injector: this.injector,
    });
  }
}
