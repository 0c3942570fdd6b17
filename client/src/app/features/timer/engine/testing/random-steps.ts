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

const pass = (most: number) => minutes('study or rest', most, (world, count) => world.pass(count));

const weighted = (weight: number, ...steps: fc.Arbitrary<Step>[]) =>
  steps.map(arbitrary => ({ arbitrary, weight }));

/** Whatever can happen to a student who times study. Most sequences hold some, and about half reach midnight. */
export const randomSteps = (most: number): fc.Arbitrary<Step[]> =>
  fc.array(
    fc.oneof(
      ...weighted(
        12,
        pass(40),
        inTab('start or pause the pomodoro', (world, tab) => world.use(tab, timer => timer.togglePomodoro())),
        inTab('start or pause the stopwatch', (world, tab) => world.use(tab, timer => timer.toggleLive())),
      ),
      ...weighted(
        4,
        pass(180),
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
          .tuple(fc.nat(2), fates, fc.boolean())
          .map(([tab, fates, goesOn]) =>
            named(`log in tab ${tab}${goesOn ? ' or put aside' : ''}: ${fates.join()}`, world =>
              world.log(tab, fates, goesOn),
            ),
          ),
        fc
          .tuple(fc.nat(2), fates)
          .map(([tab, fates]) =>
            named(`log what was put aside in tab ${tab}: ${fates.join()}`, world =>
              world.logAside(tab, fates),
            ),
          ),
        fc.constant(named('lose or find the line', world => world.loseOrFindLine())),
        inTab('drop what waits', (world, tab) => world.drop(tab)),
        inTab('tick', (world, tab) => world.tick(tab)),
        inTab('sign in as the other student', (world, tab) => world.signInOther(tab)),
        fc.constant(named('open a tab', world => world.openTab())),
        minutes('close the browser for', 90, (world, count) => world.restart(count)),
        minutes('enter by hand the last', 60, (world, count) => world.logElsewhere(count, false)),
        minutes('log on another device the last', 60, (world, count) => world.logElsewhere(count, true)),
      ),
      ...weighted(
        1,
        minutes('set the clock back by', 200, (world, count) => world.setClockBack(count)),
        minutes('set the clock right or ahead by', 200, (world, count) => world.misplaceClock(count)),
      ),
    ),
    { minLength: 3, maxLength: most, size: 'max' },
  );

/** Days differ from what was studied by what was rounded at midnight, of each timer. */
const ROUNDED = 2;

/** Takes the steps, and throws unless every studied minute is logged once, on its day. */
export async function expectEveryMinuteOnce(world: StudyWorld, steps: Step[]) {
  for (const step of steps) await step(world);
  for (const { student, day, logged, studied } of await world.balance()) {
    if (Math.abs(logged - studied) > (day.startsWith('all') ? 0 : ROUNDED)) {
      throw new Error(`${student} studied ${studied} minutes (${day}), but ${logged} are logged.`);
    }
  }
}
