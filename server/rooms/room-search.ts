import type { Query } from '../core/database';

const FEW = 200;
const LAST_LETTER = '\u{10FFFF}';

/** For a tsvector. The words hold letters and digits only, so nothing needs quoting. */
export const matching = (beginnings: string[]) => beginnings.map(word => `'${word}':*`).join(' & ');

/**
 * The rooms that have the rarest of these words, if they are few: then only they are looked at. Null if all words are
 * common, as then the first rooms of any order soon make a page.
 */
export async function findFew(sql: Query, beginnings: string[]): Promise<string[] | null> {
  if (!beginnings.length) return null;
  const ends = beginnings.map(word => word + LAST_LETTER);
  const [rarest] = await sql<{ rooms: string[] }[]>`
    select rooms from unnest(${beginnings}::text[], ${ends}::text[]) as sought (first, last),
      lateral (
        select coalesce(array_agg(room_id), '{}') as rooms, count(*) as count
        from (select room_id from rooms.word_index where word >= first and word < last limit ${FEW + 1}) found
      ) found
    where count <= ${FEW} order by count limit 1`;
  return rarest?.rooms ?? null;
}
