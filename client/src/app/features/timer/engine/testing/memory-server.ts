import type { ActivityPiece } from '#contract/rules/day-pieces';
import { tehranDayKey } from '#contract/rules/tehran-day';
import type { Student, StudyServer } from './study-world';

/** Stores study as the real server does: no two stretches at one time, each within its day. */
export class MemoryServer implements StudyServer {
  private readonly stored: { student: Student; piece: ActivityPiece }[] = [];

  async store(student: Student, piece: ActivityPiece) {
    const { start, end, minutes, date } = piece;
    const days = [start, end].map(tehranDayKey);
    const isSound = days.every(day => day === date) && minutes <= (+end - +start) / 60_000 + 2;
    if (!isSound) throw new Error(`No server takes ${JSON.stringify(piece)}.`);
    const ranges = this.of(student).map(other => ({ start: +other.start, end: +other.end }));
    if (ranges.some(other => other.start === +start && other.end === +end)) return [];
    const others = ranges.filter(other => other.start < +end && +start < other.end);
    if (!others.length) this.stored.push({ student, piece });
    return others;
  }

  async days(student: Student) {
    const days = new Map<string, number>();
    for (const { date, minutes } of this.of(student)) days.set(date, (days.get(date) ?? 0) + minutes);
    return days;
  }

  private of(student: Student): ActivityPiece[] {
    return this.stored.filter(entry => entry.student === student).map(({ piece }) => piece);
  }
}
