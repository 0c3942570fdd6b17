/*
 * Binds the calendar's requests to the functions that read and write events. Each handler passes
 * on the userId it is given, which keeps every query to that student's own rows.
 */
import * as z from 'zod';
import { CalendarEventRequest, CalendarRange, type CalendarEndpoints } from '#contract/calendar';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { OwnedId } from '../core/owned-id';
import type { Context } from '../subsystem';
import { addEvent, deleteEvent, findEvent, listCalendar, replaceEvent } from './events';

const params = z.object({ id: z.uuid() });

export function calendarRoutes(api: Api, { sql, now }: Context) {
  const serve = endpoints<CalendarEndpoints>(api);
  serve('GET /calendar/events', { query: CalendarRange }, ({ userId, query }) =>
    listCalendar(sql, userId, query),
  );
  // Looks up by id and owner together, so another student's event gives undefined, just like one
  // that does not exist.
  const stored = (event: OwnedId) => findEvent(sql, event);
  serve('POST /calendar/events', { body: CalendarEventRequest, once: true }, ({ userId, newId, body }) =>
    addEvent(sql, { userId, id: newId }, body, now()),
  );
  // These depend on each other: a start moved to 12:00 beside a kept end of 11:00 would end before
  // it begins.
  const edits = { stored, together: ['startAt', 'endAt', 'isAllDay'] };
  serve(
    'PUT /calendar/events/:id',
    { params, body: CalendarEventRequest, edits },
    ({ userId, params, body }) => replaceEvent(sql, { userId, id: params.id }, body, now()),
  );
  serve('DELETE /calendar/events/:id', { params }, ({ userId, params }) =>
    deleteEvent(sql, { userId, id: params.id }),
  );
}
