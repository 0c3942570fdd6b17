import { toPersianDigits } from '#contract/rules/digits';
import { MINUTE_MS } from '#contract/rules/tehran-day';
import type { Query } from '../core/database';
import { cancelJob, scheduleJob, type JobHandler } from '../core/jobs';
import type { Context } from '../subsystem';
import { notify } from '../notifications/notify';

const KIND = 'calendar.reminder';
/** A server that was down for longer says nothing of what has begun. */
const LATEST_MS = 15 * MINUTE_MS;

export interface RemindedEvent {
  id: string;
  startAt: Date;
  reminderMinutes: number;
}

/** Null for an event without a reminder. */
export const reminderTime = ({ startAt, reminderMinutes }: RemindedEvent): Date | null =>
  reminderMinutes ? new Date(startAt.getTime() - reminderMinutes * MINUTE_MS) : null;

/**
 * Nobody is reminded of a time that has passed already. Thousands at the same time hold up only those of their own user.
 */
export async function moveReminder(tx: Query, userId: string, event: RemindedEvent, now: Date) {
  const at = reminderTime(event);
  if (at && at > now) await scheduleJob(tx, KIND, event.id, at, { userId });
  else await cancelReminder(tx, event.id);
}

export const cancelReminder = (tx: Query, eventId: string) => cancelJob(tx, KIND, eventId);

interface DueEvent extends RemindedEvent {
  userId: string;
  title: string;
  isAllDay: boolean;
}

export const reminderJobs = {
  [KIND]: ({ now }: Context): JobHandler => ({
    async run(tx, { key }) {
      const [event] = await tx<DueEvent[]>`
        select id, user_id, title, start_at, reminder_minutes, is_all_day from calendar.events where id = ${key}`;
      if (!event) return;
      const wait = event.startAt.getTime() - now().getTime();
      if (wait < -LATEST_MS) return;
      await notify(tx, event.userId, {
        type: KIND,
        title: event.title,
        body: event.isAllDay ? 'امروز در تقویم توست.' : startText(Math.round(wait / MINUTE_MS)),
        actionUrl: '/calendar',
      });
    },
  }),
};

/** Without the hour, as the student may be in another time zone than Tehran. */
function startText(minutes: number): string {
  if (minutes <= 0) return 'همین حالا شروع می‌شود.';
  return minutes === 60
    ? 'یک ساعت دیگر شروع می‌شود.'
    : `${toPersianDigits(minutes)} دقیقه‌ی دیگر شروع می‌شود.`;
}
