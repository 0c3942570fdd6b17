import { tehranDayKey, tehranDayKeyPlus, tehranDayStart } from '#contract/rules/tehran-day';
import type { Sql } from '../core/database';
import { listStudentsLastSeen } from '../study/totals';
import { notify } from './notify';

const HOUR_MS = 3_600_000;
const FROM_HOUR = 20;
const TO_HOUR = 22; // a server that was down in the evening wakes nobody at night
/** Who has not studied for longer is left in peace. */
const LATELY_DAYS = 7;

/** In the evening, reminds those who study but have not done so today: once, whichever server is first. */
export async function remindOfStudy(sql: Sql, now: Date) {
  const today = tehranDayKey(now);
  const hour = (now.getTime() - tehranDayStart(today).getTime()) / HOUR_MS;
  if (hour < FROM_HOUR || hour >= TO_HOUR) return;
  await sql.begin(async tx => {
    const { count } = await tx`
      insert into notifications.reminders (day) values (${today}) on conflict do nothing`;
    if (count === 0) return;
    const students = await listStudentsLastSeen(
      tx,
      tehranDayKeyPlus(now, -LATELY_DAYS),
      tehranDayKeyPlus(now, -1),
    );
    for (const student of students) {
      await notify(tx, student, {
        type: 'study.reminder',
        title: 'امروز هنوز درس نخوانده‌ای',
        body: 'چند دقیقه هم کافی است تا امروز خالی نماند.',
        actionUrl: '/activity',
      });
    }
  });
}
