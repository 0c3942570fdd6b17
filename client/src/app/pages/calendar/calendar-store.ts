/*
 * Holds the chosen day and view and keeps the events of the range around them. A change of either
 * gives a new range, whose answer flows into `events` and is then grouped by day for `eventsOn`.
 * Creating, updating and deleting go to the server first and edit the shown list once it has
 * answered, without loading the range again.
 */
import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { tap } from 'rxjs';
import type { CalendarEvent, CalendarEventRequest } from '#contract/calendar';
import { loading } from '#app/core/api/loading';
import { newDay } from '#app/core/new-day';
import { revalidation } from '#app/core/revalidation';
import { isoDayKey } from '#app/shared/persian/jalali';
import { type CalendarView, rangeOf } from './calendar-dates';
import { CalendarEventsApi } from './calendar-events-api';

/** What the calendar shows, for as long as its page is open. */
@Injectable()
export class CalendarStore {
  private readonly api = inject(CalendarEventsApi);
  private readonly _today = signal(new Date());
  readonly today = this._today.asReadonly();
  private readonly _selectedDate = signal(new Date());
  readonly selectedDate = this._selectedDate.asReadonly();
  private readonly _view = signal<CalendarView>('day');
  readonly view = this._view.asReadonly();

  private readonly range = loading({
    question: () => {
      const { from, to } = rangeOf(this.selectedDate(), this.view());
      // Plain numbers compare equal for the same range, while two `Date` objects never do.
      return { from: from.getTime(), to: to.getTime() };
    },
    ask: ({ from, to }) => this.api.getEvents(new Date(from), new Date(to)),
    reloadOn: revalidation,
    fallback: 'رویدادها باز نشد.',
  });
  readonly isLoading = this.range.busy;
  readonly eventsError = this.range.error;

  /** Those of the last range stay until others have come. */
  private readonly _events = linkedSignal<CalendarEvent[] | undefined, CalendarEvent[]>({
    source: this.range.data,
    // Only `undefined` keeps the previous list; an empty array that was loaded does replace it.
    computation: (loaded, previous) => loaded ?? previous?.value ?? [],
  });
  readonly events = this._events.asReadonly();
  private readonly byDay = computed(() => {
    const days = new Map<string, CalendarEvent[]>();
    for (const event of this.events()) {
      // Keyed by the local day of the start, so an event from 23:00 to 01:00 is listed on its
      // first day only.
      const key = isoDayKey(new Date(event.startAt));
      const day = days.get(key);
      if (day) day.push(event);
      else days.set(key, [event]);
    }
    return days;
  });

  constructor() {
    newDay.pipe(takeUntilDestroyed()).subscribe(() => {
      // Must be read before `_today` moves on. Afterwards a selection of yesterday would no longer
      // match, and the calendar would stay there.
      const wasToday = isoDayKey(this.selectedDate()) === isoDayKey(this.today());
      this._today.set(new Date());
      if (wasToday) this.selectDate(this.today());
    });
  }

  /** All that begins on the day, as listed. */
  eventsOn(day: Date): readonly CalendarEvent[] {
    return this.byDay().get(isoDayKey(day)) ?? [];
  }

  showView(view: CalendarView) {
    this._view.set(view);
  }

  /** Loads also when it is the same day again. */
  selectDate(date: Date) {
    this._selectedDate.set(date);
    this.range.reload();
  }

  retryEvents() {
    this.range.reload();
  }

  create(body: CalendarEventRequest, newId?: string) {
    return this.api
      .createEvent(body, newId)
      .pipe(
        tap(created => this.change(events => [...events.filter(({ id }) => id !== created.id), created])),
      );
  }

  update(id: string, body: CalendarEventRequest, before?: CalendarEventRequest) {
    return this.api
      .updateEvent(id, body, before)
      .pipe(tap(updated => this.change(events => events.map(event => (event.id === id ? updated : event)))));
  }

  delete(id: string) {
    return this.api
      .deleteEvent(id)
      .pipe(tap(() => this.change(events => events.filter(event => event.id !== id))));
  }

  /** What was saved shows also while its range is still loading, or can't be loaded. */
  private change(edit: (events: CalendarEvent[]) => CalendarEvent[]) {
    // Both need the edit: this signal's own value is computed anew when the range's data changes,
    // and would otherwise lose it.
    this._events.update(edit);
    this.range.change(edit);
  }
}
