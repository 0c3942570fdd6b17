import { nextTehranHour, tehranDayKeyPlus, tehranHour } from '#contract/rules/tehran-day';
import { type JobHandler, scheduleJob } from '../core/jobs';
import type { Context } from '../subsystem';
import { listStudentsLastSeen } from '../study/totals';
import { notify } from './notify';

const FROM_HOUR = 20;
const TO_HOUR = 22; // a server that was down in the evening wakes nobody at night
/** Who has not studied for longer is left in peace. */
const LATELY_DAYS = 7;
/** How many are reminded in one transaction, so that nobody waits for it. */
const BATCH = 100;

/** In the evening, reminds those who study but have not done so today. */
export const remindOfStudy = ({ now }: Context): JobHandler<{ after: string } | null> => ({
  every: moment => nextTehranHour(moment, FROM_HOUR),
  async run(tx, { kind, key, payload }) {
    const time = now();
    if (time < tehranHour(time, FROM_HOUR) || time >= tehranHour(time, TO_HOUR)) return;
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
