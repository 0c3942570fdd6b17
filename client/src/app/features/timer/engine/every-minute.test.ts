import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ActivityPiece } from '#contract/rules/day-pieces';
import { tehranDayKey } from '#contract/rules/tehran-day';
import { randomSteps } from './testing/random-steps';
import { StudyWorld, type Student, type StudyServer } from './testing/study-world';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

class MemoryServer implements StudyServer {
  private readonly stored: { student: Student; piece: ActivityPiece }[] = [];

  async store(student: Student, piece: ActivityPiece) {
    expect([tehranDayKey(piece.start), tehranDayKey(piece.end)]).toEqual([piece.date, piece.date]);
    expect(piece.minutes).toBeLessThanOrEqual((+piece.end - +piece.start) / 60_000 + 2);
    const met = this.stored.find(
      other => other.student === student && other.piece.start < piece.end && piece.start < other.piece.end,
    );
    if (!met) this.stored.push({ student, piece });
    const isSame = +piece.start === +(met?.piece.start ?? 0) && +piece.end === +(met?.piece.end ?? 0);
    return !met || isSame ? 'saved' : 'overlap';
  }

  async total(student: Student) {
    const own = this.stored.filter(entry => entry.student === student);
    return own.reduce((minutes, { piece }) => minutes + piece.minutes, 0);
  }
}

test('whatever happens, every studied minute is logged once, on its day', async () => {
  await fc.assert(
    fc.asyncProperty(randomSteps, async steps => {
      const world = new StudyWorld(new MemoryServer(), Date.parse('2026-03-01T20:00:13+03:30'));
      for (const step of steps) await step(world);
      for (const { student, logged, studied } of await world.balance()) {
        expect([student, logged]).toEqual([student, studied]);
      }
    }),
    { numRuns: 500 },
  );
});
