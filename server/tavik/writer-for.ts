/*
 * Decides who answers a student, and refuses once the day's calls are used up. Without a coach
 * model the built-in writer serves, its replies passed through oneAtATime under the student's id.
 * With one, the call is counted in the database before the model's writer is handed out.
 */
import { nextTehranMidnight, tehranDayKey } from '#contract/rules/tehran-day';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { builtInWriter } from './built-in/writer';
import type { CoachWriter } from './coach-writer';
import { modelWriter } from './model-writer';
import { oneAtATime } from './one-at-a-time';

/** Who writes for this student now. With a language model it counts as one call, and a day has only so many. */
export async function writerFor(
  { sql, coachModel, coachCallsPerDay, now }: Context,
  userId: string,
): Promise<CoachWriter> {
  if (!coachModel) {
    const reply: CoachWriter['reply'] = (...asked) => oneAtATime(userId, () => builtInWriter.reply(...asked));
    return { ...builtInWriter, reply };
  }
  // Check and count are one statement, so two calls at once can't both take the last place. With a
  // limit of 3, the third call turns 2 into 3 and returns a row; the fourth fails the where and
  // returns none.
  const counted = await sql`
    insert into tavik.model_calls (user_id, day, calls) values (${userId}, ${tehranDayKey(now())}, 1)
    on conflict (user_id, day) do update set calls = model_calls.calls + 1
    where model_calls.calls < ${coachCallsPerDay} returning calls`;
  if (counted.length) return modelWriter(coachModel);
  const refusal = new Refusal(
    429,
    'Tavik.DailyLimit',
    'برای امروز به سقف گفت‌وگو با تاویک رسیده‌ای. فردا دوباره بپرس.',
  );
  const seconds = (nextTehranMidnight(now()).getTime() - now().getTime()) / 1000;
  throw Object.assign(refusal, { retryAfter: seconds });
}
