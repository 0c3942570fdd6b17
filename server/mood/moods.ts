import type { MoodEntry, MoodRequest } from '#contract/mood';
import { tehranDayKey } from '#contract/rules/tehran-day';
import type { Query } from '../core/database';

export async function findMood(sql: Query, userId: string, now: Date): Promise<MoodEntry | null> {
  const [entry] = await sql<MoodEntry[]>`
    select mood_level, energy_level, notes from mood.entries
    where user_id = ${userId} and day = ${tehranDayKey(now)}`;
  return entry ?? null;
}

/** Takes the place of what was told before on the same day. */
export async function saveMood(sql: Query, userId: string, mood: MoodRequest, now: Date): Promise<MoodEntry> {
  const entry: MoodEntry = { ...mood, notes: mood.notes || null };
  await sql`
    insert into mood.entries ${sql({ userId, day: tehranDayKey(now), ...entry })}
    on conflict (user_id, day) do update set ${sql(entry)}`;
  return entry;
}
