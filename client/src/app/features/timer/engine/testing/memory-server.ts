import type { ActivityPiece } from '#contract/rules/day-pieces';
import { tehranDayKey } from '#contract/rules/tehran-day';
import { cutAround, freeParts, type TimedPart, timedPart } from '#contract/rules/timer-runs';
import { rangeOf } from '../finished-block';
import type { Student, StudyServer } from './study-simulation';

interface Stored extends TimedPart {
  student: Student;
  date: string;
  sentAs: string;
}

/** Stores study as the real server does: no two stretches at one time, each within its day, none still to come. */
export class MemoryServer implements StudyServer {
  private stored: Stored[] = [];

  async store(student: Student, piece: ActivityPiece, isTimer: boolean, now: number) {
    const { start, end, minutes, date, runs } = piece;
    const days = [start, end].map(tehranDayKey);
    const isSound = days.every(day => day === date) && minutes <= (+end - +start) / 60_000 + 2;
    if (!isSound) throw new Error(`No server takes ${JSON.stringify(piece)}.`);
    if (+end > now + 60_000) return 'refused';
    const own = this.of(student);
    const sentAs = JSON.stringify([isTimer, start, end]);
    const before = own.filter(other => other.sentAs === sentAs);
    if (before.length) return sum(before);
    const others = own.filter(other => other.start < +end && +start < other.end);
    if (others.length && !isTimer) return 0;
    const sent = timedPart(rangeOf(piece), minutes, runs);
    const parts = freeParts(
      sent,
      others.flatMap(other => other.runs),
    );
    if (!parts.length) return 0;
    const rest = others.flatMap(other => cutAround(other, parts).map(part => ({ ...other, ...part })));
    this.stored = this.stored.filter(other => !others.includes(other));
    this.stored.push(...rest, ...parts.map(part => ({ ...part, student, date, sentAs })));
    return sum(parts);
  }

  async days(student: Student) {
    const days = new Map<string, number>();
    for (const { date, minutes } of this.of(student)) days.set(date, (days.get(date) ?? 0) + minutes);
    return days;
  }

  private of(student: Student) {
    return this.stored.filter(entry => entry.student === student);
  }
}

const sum = (parts: readonly TimedPart[]) => parts.reduce((all, { minutes }) => all + minutes, 0);
