import type { CalendarEvent, CalendarEventRequest } from '#contract/calendar';
import { type CalendarActivityType, DEFAULT_REMINDER, evColors } from '#contract/rules/calendar-event';
import { HOUR_MS } from '#contract/rules/tehran-day';
import { isoDayKey } from '#app/shared/persian/jalali';
import { timeText } from '../calendar-dates';
import { eventColor } from '../event-box';

/** What the editor's fields hold. */
export interface EventDraft {
  title: string;
  subject: string;
  /** As yyyy-mm-dd. */
  date: string;
  /** As 09:05, like the end. */
  start: string;
  end: string;
  isAllDay: boolean;
  activityType: CalendarActivityType | '';
  notes: string;
  reminder: CalendarEventRequest['reminderMinutes'];
  color: string;
  /** Of a new event: the hour at which the form was opened for it. */
  openedAt?: string;
}

export function newEvent(start: Date): EventDraft {
  return {
    title: '',
    subject: '',
    ...timesOf(start, new Date(start.getTime() + HOUR_MS)),
    isAllDay: false,
    activityType: '',
    notes: '',
    reminder: DEFAULT_REMINDER,
    color: evColors[0],
    openedAt: start.toISOString(),
  };
}

export function draftOf(event: CalendarEvent): EventDraft {
  return {
    title: event.title,
    subject: event.subjectName ?? '',
    ...timesOf(new Date(event.startAt), new Date(event.endAt)),
    isAllDay: event.isAllDay,
    activityType: (event.activityType ?? '') as EventDraft['activityType'],
    notes: event.notes ?? '',
    reminder: event.reminderMinutes as EventDraft['reminder'],
    color: eventColor(event),
  };
}

const timesOf = (start: Date, end: Date) => ({
  date: isoDayKey(start),
  start: timeText(start),
  end: timeText(end),
});

/** By this device's clock. An end at midnight is the one after the day. */
export function toRequest(draft: EventDraft): CalendarEventRequest {
  const end = draft.isAllDay ? '23:59' : draft.end;
  return {
    title: draft.title.trim(),
    subjectName: draft.subject || undefined,
    startAt: moment(draft.date, draft.start),
    endAt: moment(draft.date, end === '00:00' ? '24:00' : end),
    isAllDay: draft.isAllDay,
    activityType: draft.activityType || undefined,
    notes: draft.notes || undefined,
    reminderMinutes: draft.reminder,
    color: draft.color,
  };
}

function moment(date: string, time: string): Date {
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number);
  const [hour, minute] = time.split(':').map(Number);
  return new Date(year, month - 1, day, hour, minute);
}
