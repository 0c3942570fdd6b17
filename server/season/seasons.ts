import { createHash } from 'node:crypto';
import type { SeasonalTheme, SeasonName } from '#contract/season';
import type { Sql } from '../core/database';
import { badges, badgeSlot } from './badges';
import { nextSeasonStart, seasonOf } from './calendar';
import { findOccasions } from './occasions';

const names: Record<SeasonName, string> = {
  spring: 'بهار',
  summer: 'تابستان',
  autumn: 'پاییز',
  winter: 'زمستان',
};

/** What the app wears now: what somebody has chosen, else the season of the calendar. */
export async function findTheme(sql: Sql, now: Date): Promise<SeasonalTheme> {
  const choices = await sql<{ startsAt: Date; theme: SeasonName | null }[]>`
    (select * from season.choices where starts_at <= ${now} order by starts_at desc limit 1)
    union all
    (select * from season.choices where starts_at > ${now} order by starts_at limit 1)`;
  const chosen = choices.find(({ startsAt }) => startsAt <= now)?.theme;
  const nextChoice = choices.find(({ startsAt }) => startsAt > now)?.startsAt;
  const occasions = findOccasions(now);
  const changes = [occasions.nextChange, nextChoice, chosen ? undefined : nextSeasonStart(now)];
  const nextChange = new Date(Math.min(...changes.filter(date => date !== undefined).map(Number)));
  return describeTheme(chosen ?? seasonOf(now), chosen ? 'manual' : 'auto', nextChange, occasions.badges);
}

export function describeTheme(
  theme: SeasonName,
  source: string,
  nextChange: Date | null,
  occasions: string[] = [],
): SeasonalTheme {
  const record = {
    theme,
    kind: 'season',
    name: names[theme],
    source,
    nextChangeAtUtc: nextChange?.toISOString() ?? null,
    assets: Object.fromEntries(occasions.map(id => [badgeSlot(id), badges.get(id)!.asset])),
  };
  return { ...record, version: createHash('sha1').update(JSON.stringify(record)).digest('hex').slice(0, 12) };
}

/** From the given moment on the app wears this, or what the calendar says. */
export async function chooseSeason(sql: Sql, theme: SeasonName | null, startsAt: Date) {
  await sql`
    insert into season.choices values (${startsAt}, ${theme})
    on conflict (starts_at) do update set theme = excluded.theme`;
}
