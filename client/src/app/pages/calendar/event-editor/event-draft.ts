/*
 * Converts between a calendar event and the flat text fields of the editor. A draft starts from a
 * moment or from an existing event, and `toRequest` turns it back into what the server is sent.
 * One day field serves both times, so the end is told from its clock time alone.
 */
import type { CalendarEvent, CalendarEventRequest } from '#contract/calendar';
import { type CalendarActivityType, DEFAULT_REMINDER, evColors } from '#contract/rules/calendar-event';
import { HOUR_MS } from '#contract/rules/tehran-day';
import { isoDayKey } from '#app/shared/persian/jalali';
import { timeText } from '../calendar-dates';
import { eventColor } from '../event-box';

/** What the editor's fields hold: `m` is for modal. */
export interface EventDraft {
  mTitle: string;
  mSubject: string;
  /** As yyyy-mm-dd. */
  mDate: string;
  /** As 09:05, like the end. */
  mStart: string;
  mEnd: string;
  mAllDay: boolean;
  mType: CalendarActivityType | '';
  mNotes: string;
  mReminder: CalendarEventRequest['reminderMinutes'];
  mColor: string;
}

/**
 * Lasts one hour. From 23:00 the end reads 00:00, which `toRequest` takes as the midnight that
 * follows.
 */
export function newEvent(start: Date): EventDraft {
  return {
    mTitle: '',
    mSubject: '',
    ...timesOf(start, new Date(start.getTime() + HOUR_MS)),
    mAllDay: false,
    mType: '',
    mNotes: '',
    mReminder: DEFAULT_REMINDER,
    mColor: evColors[0],
  };
}

/**
 * Missing texts become '' for the fields, and `toRequest` turns '' back into `undefined`.
 */
export function draftOf(event: CalendarEvent): EventDraft {
  return {
    mTitle: event.title,
    mSubject: event.subjectName ?? '',
    ...timesOf(new Date(event.startAt), new Date(event.endAt)),
    mAllDay: event.isAllDay,
    mType: (event.activityType ?? '') as EventDraft['mType'],
    mNotes: event.notes ?? '',
    mReminder: event.reminderMinutes as EventDraft['mReminder'],
    mColor: eventColor(event),
  };
}

const timesOf = (start: Date, end: Date) => ({
  mDate: isoDayKey(start),
  mStart: timeText(start),
  mEnd: timeText(end),
});

/** By this device's clock. An end at midnight is the one after the day. */
export function toRequest(draft: EventDraft): CalendarEventRequest {
  // The draft keeps its own end time, so it is still there if the whole-day switch is turned off
  // again.
  const end = draft.mAllDay ? '23:59' : draft.mEnd;
  return {
    title: draft.mTitle.trim(),
    subjectName: draft.mSubject || undefined,
    startAt: moment(draft.mDate, draft.mStart),
    endAt: moment(draft.mDate, end === '00:00' ? '24:00' : end),
    isAllDay: draft.mAllDay,
    activityType: draft.mType || undefined,
    notes: draft.mNotes || undefined,
    reminderMinutes: draft.mReminder,
    color: draft.mColor,
  };
}

function moment(date: string, time: string): Date {
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number);
  const [hour, minute] = time.split(':').map(Number);
  // Built from parts, this is local time, while a bare yyyy-mm-dd string would be parsed as UTC.
  // Hour 24 rolls over: 2025-03-21 with 24:00 becomes 22 March, 00:00.
  return new Date(year, month - 1, day, hour, minute);
}
