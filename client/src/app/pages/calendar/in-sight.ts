import { afterRenderEffect, ElementRef, inject } from '@angular/core';
import { CalendarStore } from './calendar-store';

/** For a view of which a phone shows a part: what has `data-chosen` comes into sight with each chosen date. */
export function keepChosenInSight() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const store = inject(CalendarStore);
  afterRenderEffect(() => {
    store.selectedDate();
    nativeElement.querySelector('[data-chosen]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  });
}
