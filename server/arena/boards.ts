import type { LeaderboardEntry, LeaderboardWindow, MyRankSummary, RankingPeriod } from '#contract/arena';
import type { Query } from '../core/database';
import { listMostStudied } from '../rooms/study-time';
import { findRank, findStanding, listAround, listTop, type Standing } from '../study/standings';
import { findProgress } from '../study/totals';

/** The first ranks, and the viewer's own place if it comes after them. */
export async function findWindow(
  sql: Query,
  userId: string,
  { period, top, above, below }: { period: RankingPeriod; top: number; above: number; below: number },
  now: Date,
): Promise<LeaderboardWindow> {
  const [first, own] = await Promise.all([
    listTop(sql, userId, period, top, now),
    findStanding(sql, userId, period, now),
  ]);
  const isAmongFirst = !own || own.rank <= top;
  const neighbours = isAmongFirst ? [] : await listAround(sql, own, period, { above, below }, now);
  const around = neighbours.filter(({ rank }) => rank > top);
  const entries = await describe(sql, userId, [...first, ...around]);
  return {
    top: entries.slice(0, first.length),
    around: entries.slice(first.length),
    myRank: own?.rank ?? 0,
  };
}

type Person = Omit<LeaderboardEntry, 'rank' | 'totalXp' | 'totalStudyMinutes' | 'isMe'>;

/** Nothing is hidden here: all but the viewer have accounts whose figures are open to everybody. */
async function describe(sql: Query, viewerId: string, standings: Standing[]): Promise<LeaderboardEntry[]> {
  const people = await sql<Person[]>`
    select id as user_id, first_name, last_name, avatar_url,
           nullif(field, '') as field, nullif(grade, '') as grade
    from identity.users where id = any (${standings.map(({ userId }) => userId)})`;
  const byId = new Map(people.map(person => [person.userId, person]));
  return standings.map(({ userId, rank, xp, minutes }) => ({
    rank,
    totalXp: xp,
    totalStudyMinutes: minutes,
    isMe: userId === viewerId,
    ...byId.get(userId)!,
  }));
}

export async function findMyRank(sql: Query, userId: string, now: Date): Promise<MyRankSummary> {
  const [rank, { totalXp, totalStudyMinutes, streak, level }] = await Promise.all([
    findRank(sql, userId, 'all', now),
    findProgress(sql, userId, now),
  ]);
  return { rank: rank ?? 0, totalXp, totalStudyMinutes, streak, level };
}

export async function listRoomRanks(
  sql: Query,
  { period, page, pageSize }: { period: RankingPeriod; page: number; pageSize: number },
  now: Date,
) {
  const offset = (page - 1) * pageSize;
  const rooms = await listMostStudied(sql, { period, limit: pageSize, offset }, now);
  return rooms.map(({ minutes, ...room }, i) => ({
    rank: offset + i + 1,
    totalStudyMinutes: minutes,
    ...room,
  }));
}
