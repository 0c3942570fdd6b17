import fc from 'fast-check';
import type { Delivery, StudySimulation } from './study-simulation';

type Step = (simulation: StudySimulation) => unknown;

/** Shown by name when a sequence fails. */
const named = (name: string, step: Step) => Object.assign(step, { toString: () => name });

const inTab = (name: string, step: (simulation: StudySimulation, tab: number) => unknown) =>
  fc.nat(2).map(tab => named(`${name} in tab ${tab}`, simulation => step(simulation, tab)));

const minutes = (
  name: string,
  most: number,
  step: (simulation: StudySimulation, minutes: number) => unknown,
) =>
  fc
    .integer({ min: 1, max: most })
    .map(count => named(`${name} ${count} minutes`, simulation => step(simulation, count)));

const deliveries = fc.array(fc.constantFrom<Delivery[]>('stored', 'reply lost', 'never arrived', 'twice'), {
  maxLength: 3,
});

const pass = (most: number) => minutes('study or rest', most, (simulation, count) => simulation.pass(count));

const weighted = (weight: number, ...steps: fc.Arbitrary<Step>[]) =>
  steps.map(arbitrary => ({ arbitrary, weight }));

/** Whatever can happen to a student who times study. Most sequences hold some, and about half reach midnight. */
export const randomSteps = (most: number): fc.Arbitrary<Step[]> =>
  fc.array(
    fc.oneof(
      ...weighted(
        12,
        pass(40),
        inTab('start or pause the pomodoro', (simulation, tab) =>
          simulation.use(tab, timer => timer.togglePomodoro()),
        ),
        inTab('start or pause the stopwatch', (simulation, tab) =>
          simulation.use(tab, timer => timer.toggleLive()),
        ),
      ),
      ...weighted(
        4,
        pass(180),
        inTab('skip the phase', (simulation, tab) => simulation.skip(tab)),
        inTab('reset the pomodoro', (simulation, tab) => simulation.reset(tab)),
        inTab('stop the stopwatch', (simulation, tab) => simulation.stop(tab)),
        inTab('choose another subject', (simulation, tab) =>
          simulation.use(tab, timer => {
            timer.pomSubject.update(subject => (subject ? '' : 'فیزیک'));
            timer.keepSubjects();
          }),
        ),
        fc
          .tuple(fc.nat(2), deliveries, fc.boolean())
          .map(([tab, deliveries, goesOn]) =>
            named(`log in tab ${tab}${goesOn ? ' or put aside' : ''}: ${deliveries.join()}`, simulation =>
              simulation.log(tab, deliveries, goesOn),
            ),
          ),
        fc
          .tuple(fc.nat(2), deliveries)
          .map(([tab, deliveries]) =>
            named(`log what was put aside in tab ${tab}: ${deliveries.join()}`, simulation =>
              simulation.logAside(tab, deliveries),
            ),
          ),
        fc.constant(named('lose or find the line', simulation => simulation.loseOrFindLine())),
        inTab('drop what waits', (simulation, tab) => simulation.drop(tab)),
        inTab('tick', (simulation, tab) => simulation.tick(tab)),
        inTab('sign in as the other student', (simulation, tab) => simulation.signInOther(tab)),
        fc.constant(named('open a tab', simulation => simulation.openTab())),
        minutes('close the browser for', 90, (simulation, count) => simulation.restart(count)),
        minutes('enter by hand the last', 60, (simulation, count) => simulation.logElsewhere(count, false)),
        minutes('log on another device the last', 60, (simulation, count) =>
          simulation.logElsewhere(count, true),
        ),
      ),
      ...weighted(
        1,
        minutes('set the clock back by', 200, (simulation, count) => simulation.setClockBack(count)),
        minutes('set the clock right or ahead by', 200, (simulation, count) =>
          simulation.misplaceClock(count),
        ),
      ),
    ),
    { minLength: 3, maxLength: most, size: 'max' },
  );

/** Days differ from what was studied by what was rounded at midnight, of each timer. */
const ROUNDED = 2;

/** Takes the steps, and throws unless every studied minute is logged once, on its day. */
export async function expectEveryMinuteOnce(simulation: StudySimulation, steps: Step[]) {
  for (const step of steps) await step(simulation);
  for (const { student, day, logged, studied } of await simulation.balance()) {
    if (Math.abs(logged - studied) > (day.startsWith('all') ? 0 : ROUNDED)) {
      throw new Error(`${student} studied ${studied} minutes (${day}), but ${logged} are logged.`);
    }
  }
}
