/*
 * Plays random sequences of up to sixty drawn steps against a simulation with its own new server,
 * so no sequence sees what an earlier one stored. The starting time is two and a half hours before
 * Tehran's midnight.
 */
import fc from 'fast-check';
import { test } from 'vitest';
import { MemoryServer } from './testing/memory-server';
import { expectEveryMinuteOnce, randomSteps } from './testing/random-steps';
import { StudySimulation } from './testing/study-simulation';

// The same sequences every time. `npm run random:study` takes others.
test('whatever happens, every studied minute is saved once', async () => {
  await fc.assert(
    fc.asyncProperty(randomSteps(60), steps =>
      expectEveryMinuteOnce(
        new StudySimulation(new MemoryServer(), Date.parse('2026-03-01T21:30:13+03:30')),
        steps,
      ),
    ),
    { numRuns: 300, seed: 7 },
  );
});
