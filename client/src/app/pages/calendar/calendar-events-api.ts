/*
 * Turns the calendar's reads and writes into typed requests under /calendar/events and hands back
 * the resulting streams, which the store pipes on to its own lists.
 */
import { Injectable } from '@angular/core';
import type { CalendarEndpoints, CalendarEventRequest } from '#contract/calendar';
import { serverApi } from '#app/core/api/server-api';

@Injectable({ providedIn: 'root' })
export class CalendarEventsApi {
  private readonly ask = serverApi<CalendarEndpoints>();

  /** What begins between these moments, both included. */
  getEvents(from: Date, to: Date) {
    // `toISOString` gives UTC, so a range cut at the device's local midnights reaches the server
    // as exact moments.
    return this.ask('GET /calendar/events', { query: { from: from.toISOString(), to: to.toISOString() } });
  }

  createEvent(body: CalendarEventRequest, newId?: string) {
    return this.ask('POST /calendar/events', { body, newId });
  }

  updateEvent(id: string, body: CalendarEventRequest, before?: CalendarEventRequest) {
    return this.ask('PUT /calendar/events/:id', { path: { id }, body, before });
  }

  deleteEvent(id: string) {
    return this.ask('DELETE /calendar/events/:id', { path: { id } });
  }
}
