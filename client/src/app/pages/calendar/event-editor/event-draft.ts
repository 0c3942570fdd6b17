import type { CalendarEventRequest } from '#contract/calendar';
import type { CalendarActivityType } from '#contract/rules/calendar-event';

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
}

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
