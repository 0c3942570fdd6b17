import fc from 'fast-check';
import type { Fate, StudyWorld } from './study-world';

type Step = (world: StudyWorld) => unknown;

/** Shown by name when a sequence fails. */
const named = (name: string, step: Step) => Object.assign(step, { toString: () => name });

const inTab = (name: string, step: (world: StudyWorld, tab: number) => unknown) =>
  fc.nat(2).map(tab => named(`${name} in tab ${tab}`, world => step(world, tab)));

const minutes = (name: string, most: number, step: (world: StudyWorld, minutes: number) => unknown) =>
  fc
    .integer({ min: 1, max: most })
    .map(count => named(`${name} ${count} minutes`, world => step(world, count)));

const fates = fc.array(fc.constantFrom<Fate[]>('stored', 'reply lost', 'never arrived', 'twice'), {
  maxLength: 3,
});

/** Whatever can happen to a student who times study. */
export const randomSteps: fc.Arbitrary<Step[]> = fc.array(
  fc.oneof(
    minutes('study or rest', 40, (world, count) => world.pass(count)),
    minutes('study or rest', 180, (world, count) => world.pass(count)),
    inTab('start or pause the pomodoro', (world, tab) => world.use(tab, timer => timer.togglePomodoro())),
    inTab('start or pause the stopwatch', (world, tab) => world.use(tab, timer => timer.toggleLive())),
    inTab('skip the phase', (world, tab) => world.skip(tab)),
    inTab('reset the pomodoro', (world, tab) => world.reset(tab)),
    inTab('stop the stopwatch', (world, tab) => world.stop(tab)),
    inTab('choose another subject', (world, tab) =>
      world.use(tab, timer => {
        timer.pomSubject.update(subject => (subject ? '' : 'فیزیک'));
        timer.keepSubjects();
      }),
    ),
    fc
      .tuple(fc.nat(2), fates)
      .map(([tab, fates]) => named(`log in tab ${tab}: ${fates.join()}`, world => world.log(tab, fates))),
    inTab('drop what waits', (world, tab) => world.drop(tab)),
    inTab('tick', (world, tab) => world.tick(tab)),
    inTab('sign in as the other student', (world, tab) => world.signInOther(tab)),
    fc.constant(named('open a tab', world => world.openTab())),
    minutes('close the browser for', 90, (world, count) => world.restart(count)),
    minutes('set the clock back by', 200, (world, count) => world.setClockBack(count)),
  ),
  { minLength: 3, maxLength: 40 },
);
