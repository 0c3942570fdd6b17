import { HOUR_MS, tehranDayKey, tehranDayKeyPlus } from '#contract/rules/tehran-day';
import type { OpenSession, SessionEnd, SessionStart, StudySession } from '#contract/study';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';
import { placeSession } from '../rooms/session-rooms';
import { changeStudy } from './ledger';
import { findSubject } from './subjects';

/** Nobody studies for longer on end: the page stood open meanwhile. */
const LONGEST_SECONDS = 24 * 3600;
/** A session that is open for longer was left so by a crash. */
const FORGOTTEN_MS = 12 * HOUR_MS;
export const forgottenBefore = (now: Date) => new Date(now.getTime() - FORGOTTEN_MS);

interface Row {
  id: string;
  subjectName: string | null;
  startedAt: Date;
  durationSeconds: number | null;
  xpEarned: number;
}

function toSession({ id, subjectName, startedAt, durationSeconds, xpEarned }: Row): StudySession {
  return {
    id,
    ...(subjectName && { subjectName }),
    startedAt: startedAt.toISOString(),
    durationSeconds: durationSeconds ?? 0,
    xpEarned,
  };
}

/**
 * Starts it once: who tries again gets the one that is there, whatever time has passed since. An older session stays
 * open: its device may have lost it, and ends it when it comes back.
 */
export async function startSession(
  sql: Sql,
  { userId, id }: OwnedId,
  { subjectId, roomId, secondsBefore = 0, ...start }: SessionStart,
  now: Date,
) {
  const subjectName = start.subjectName || findSubject(subjectId)?.name || null;
  const startedAt = new Date(now.getTime() - Math.min(secondsBefore, LONGEST_SECONDS) * 1000);
  return sql.begin(async tx => {
    const [row] = await tx<Row[]>`
      insert into study.sessions (id, user_id, subject_name, started_at)
      values (${id}, ${userId}, ${subjectName}, ${startedAt})
      on conflict (id) do nothing
      returning *`;
    if (!row) return toSession(await findSession(tx, { userId, id }));
    if (roomId) await placeSession(tx, { sessionId: row.id, userId, roomId }, now);
    return toSession(row);
  });
}

/** Ends a session once; who ends it again gets the same answer. */
export async function endSession(
  sql: Sql,
  { userId, id }: OwnedId,
  { notes, activeSeconds = Infinity }: SessionEnd,
  now: Date,
): Promise<StudySession> {
  await changeStudy(
    sql,
    userId,
    now,
    async tx => {
      const { startedAt, durationSeconds } = await findSession(tx, { userId, id });
      if (durationSeconds !== null) return { days: [], result: undefined };
      const elapsed = Math.max(0, (now.getTime() - startedAt.getTime()) / 1000);
      const seconds = Math.floor(Math.min(activeSeconds, elapsed, LONGEST_SECONDS));
      const studiedUntil = new Date(startedAt.getTime() + seconds * 1000);
      const end = { durationSeconds: seconds, studiedUntil, notes: notes || null };
      await tx`update study.sessions set ${tx(end)} where id = ${id}`;
      return { days: daysOf(startedAt, studiedUntil), result: undefined };
    },
    (tx, xp) => tx`update study.sessions set xp_earned = xp_earned + ${xp} where id = ${id}`,
  );
  return toSession(await findSession(sql, { userId, id }));
}

async function findSession(sql: Query, { userId, id }: OwnedId): Promise<Row> {
  const [row] = await sql<Row[]>`select * from study.sessions where id = ${id} and user_id = ${userId}`;
  if (!row) throw new Refusal(404, 'Study.SessionNotFound', 'این جلسه پیدا نشد.');
  return row;
}

function daysOf(start: Date, end: Date): string[] {
  const last = tehranDayKey(end);
  const days = [tehranDayKey(start)];
  while (days.at(-1)! < last) days.push(tehranDayKeyPlus(start, days.length));
  return days;
}

/**
 * The newest session that is still open, unless it was forgotten: nobody knows how long that one lasted. One outside of
 * the rooms comes first, as no other page goes on with it.
 */
export async function findOpenSession(sql: Query, userId: string, now: Date): Promise<OpenSession | null> {
  const [row] = await sql<(Row & { isInRoom: boolean })[]>`
    select sessions.*, room_id is not null as is_in_room
    from study.sessions left join rooms.sessions places on session_id = id
    where user_id = ${userId} and duration_seconds is null
      and started_at > ${forgottenBefore(now)}
    order by is_in_room, started_at desc limit 1`;
  return row ? { ...toSession(row), isInRoom: row.isInRoom } : null;
}

/** The ended sessions, newest first. */
export async function listSessions(
  sql: Query,
  userId: string,
  { page, pageSize }: { page: number; pageSize: number },
) {
  const rows = await sql<Row[]>`
    select * from study.sessions where user_id = ${userId} and duration_seconds is not null
    order by started_at desc limit ${pageSize} offset ${(page - 1) * pageSize}`;
  return { items: rows.map(toSession) };
}
