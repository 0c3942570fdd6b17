// Lets two students study at random, again and again, and tells of the first minute that is lost, doubled or said
// to be saved when it isn't: `npm run random:study -- 20000`. A second number repeats a run by its seed.
import '@angular/compiler';
import '../client/src/app/features/timer/engine/testing/page-globals';
import fc from 'fast-check';
import { MemoryServer } from '../client/src/app/features/timer/engine/testing/memory-server';
import {
  expectEveryMinuteOnce,
  randomSteps,
} from '../client/src/app/features/timer/engine/testing/random-steps';
import { StudySimulation } from '../client/src/app/features/timer/engine/testing/study-simulation';

const [numRuns = 20_000, seed = Date.now() % 2 ** 31] = process.argv.slice(2).map(Number);
console.log(`${numRuns} sequences, seed ${seed}`);
const evening = Date.parse('2026-03-01T21:30:13+03:30');
await fc.assert(
  fc.asyncProperty(randomSteps(60), steps =>
    expectEveryMinuteOnce(new StudySimulation(new MemoryServer(), evening), steps),
  ),
  { numRuns, seed },
);
console.log('Every studied minute was saved once.');
process.exit(); // the timers have notices that would still fade
