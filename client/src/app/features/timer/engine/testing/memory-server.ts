/*
 * Keeps study in memory and settles overlaps the way the timers rely on. A request is split by
 * day, each piece keeps only the time that is still free, and what was stored around it is cut to
 * fit. Entries made by hand are refused on any overlap instead.
 */
import { ActivitySource } from '#contract/rules/activity';
import { splitBlockByDay } from '#contract/rules/day-pieces';
import { cutAround, freeParts, type TimedPart, timedPart } from '#contract/rules/timer-runs';
import type { ActivityRequest } from '#contract/study';
import type { Student, StudyServer } from './study-simulation';

interface Stored extends TimedPart {
  student: Student;
  id: string;
  isByHand: boolean;
}

/** Stores study as the real server does: each piece once, no two at one time, none still to come. */
export class MemoryServer implements StudyServer {
  private stored: Stored[] = [];

  async add(student: Student, activity: ActivityRequest, id: string, now: number) {
    const known = this.stored.filter(part => part.id === id);
    // A request sent again under the same id stores nothing and is answered with the minutes now
    // held under it.
    if (known.length) return sum(known);
    const [start, end] = [activity.startedAt, activity.endedAt].map(time => new Date(time));
    // An end up to a minute ahead of the server's time is still accepted.
    if (+end! > now + 60_000) return 'refused';
    const isByHand = activity.source !== ActivitySource.Timer;
    const range = { start: +start!, end: +end! };
    const { runs } = timedPart(range, activity.durationMinutes, activity.runs);
    const own = this.stored.filter(part => part.student === student);
    const free: TimedPart[] = [];
    const cut = new Map<Stored, TimedPart[]>();
    for (const day of splitBlockByDay({
      start: start!,
      end: end!,
      minutes: activity.durationMinutes,
      runs,
    })) {
      const piece = timedPart({ start: +day.start, end: +day.end }, day.minutes, runs);
      const others = own.filter(other => other.start < piece.end && piece.start < other.end);
      if (isByHand && others.length) return 'refused';
      const parts = freeParts(
        piece,
        others.flatMap(other => other.runs),
      );
      free.push(...parts);
      // The cuts are only noted here. The stored list stays as it is until no refusal can follow,
      // so a refused request changes nothing.
      for (const other of others) cut.set(other, cutAround(other, parts));
    }
    // With no free time left, an overlap with an entry made by hand is a refusal; if only timed
    // study is in the way, the answer is 0 minutes.
    if (!free.length && [...cut.keys()].some(other => other.isByHand)) return 'refused';
    // A part with a noted cut is replaced by what remains of it, which may be several parts or
    // none; the others stay as they are.
    this.stored = this.stored.flatMap(part => cut.get(part)?.map(rest => ({ ...part, ...rest })) ?? [part]);
    this.stored.push(...free.map(part => ({ ...part, student, id, isByHand })));
    return sum(free);
  }

  async remove(_student: Student, id: string) {
    this.stored = this.stored.filter(part => part.id !== id);
  }

  async study(student: Student) {
    return this.stored.filter(part => part.student === student);
  }
}

const sum = (parts: readonly TimedPart[]) => parts.reduce((all, { minutes }) => all + minutes, 0);
