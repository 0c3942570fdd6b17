import { DAY_MS, tehranDayKey, tehranDayKeyPlus, tehranDayStart } from '#contract/rules/tehran-day';
import { type JobHandler, scheduleJob } from '../core/jobs';
import type { Context } from '../core/subsystem';
import { listStudentsLastSeen } from '../study/totals';
import { notify } from './notify';

const HOUR_MS = 3_600_000;
const FROM_HOUR = 20;
const TO_HOUR = 22; // a server that was down in the evening wakes nobody at night
/** Who has not studied for longer is left in peace. */
const LATELY_DAYS = 7;
/** How many are reminded in one transaction, so that nobody waits for it. */
const BATCH = 100;

/** In the evening, reminds those who study but have not done so today. */
export const remindOfStudy = ({ now }: Context): JobHandler<{ after: string } | null> => ({
  every: nextEvening,
  async run(tx, { kind, key, payload }) {
    const time = now();
    if (time.getTime() >= hourOf(time, TO_HOUR) || time.getTime() < hourOf(time, FROM_HOUR)) return;
    const students = await listStudentsLastSeen(
      tx,
      {
        from: tehranDayKeyPlus(time, -LATELY_DAYS),
        to: tehranDayKeyPlus(time, -1),
        after: payload?.after ?? null,
        limit: BATCH,
      },
      time,
    );
    for (const student of students) {
      await notify(tx, student, {
        type: 'study.reminder',
        title: 'امروز هنوز درس نخوانده‌ای',
        body: 'چند دقیقه هم کافی است تا امروز خالی نماند.',
        actionUrl: '/activity',
      });
    }
    if (students.length === BATCH) await scheduleJob(tx, kind, key, time, { after: students.at(-1) });
  },
});

function nextEvening(moment: Date): Date {
  const today = hourOf(moment, FROM_HOUR);
  return new Date(today > moment.getTime() ? today : today + DAY_MS);
}

/** On the Tehran day of the moment. */
function hourOf(moment: Date, hour: number): number {
  return tehranDayStart(tehranDayKey(moment)).getTime() + hour * HOUR_MS;
}
