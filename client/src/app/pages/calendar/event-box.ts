import type { CalendarEvent } from '#contract/calendar';
import { evColors } from '#contract/rules/calendar-event';
import { HOUR_MS } from '#contract/rules/tehran-day';
import { timeText } from './calendar-dates';

/** The height of one hour, in px. */
export const HOUR_PX = 64;

/** How far below midnight, in px. */
export const topOf = (date: Date) => (date.getHours() + date.getMinutes() / 60) * HOUR_PX;

export const evTop = ({ startAt }: CalendarEvent) => topOf(new Date(startAt));

/** A quarter of an hour at least. */
export const evHeight = ({ startAt, endAt }: CalendarEvent) =>
  Math.max((Date.parse(endAt) - Date.parse(startAt)) / HOUR_MS, 0.25) * HOUR_PX;

export const evTimeLabel = ({ startAt, endAt }: CalendarEvent) =>
  `${timeText(new Date(startAt))} - ${timeText(new Date(endAt))}`;

export const eventColor = ({ color }: CalendarEvent) => color ?? evColors[0];
