/*
 * Draws random sequences of what students do on two devices, and runs them against a simulation.
 * Each step pairs a name and its drawn values with an action, so a failing sequence can be read.
 * The weights favour passing time and toggling the timers, so that there is study for the rarer
 * steps to disturb. The simulation itself does the final check.
 */
import fc from 'fast-check';
import { type Delivery, students, type StudySimulation } from './study-simulation';

/**
 * The result may be a promise or nothing at all; the runner awaits it either way.
 */
type Step = (simulation: StudySimulation) => unknown;

/** Shown by name when a sequence fails. */
const step = <Given extends unknown[]>(
  name: string,
  given: { [Key in keyof Given]: fc.Arbitrary<Given[Key]> },
  take: (simulation: StudySimulation, ...given: Given) => unknown,
): fc.Arbitrary<Step> =>
  fc.tuple<Given>(...given).map(values =>
    Object.assign((simulation: StudySimulation) => take(simulation, ...values), {
      toString: () => `${name} (${values.join(' ')})`,
    }),
  );

/** Tabs with even numbers are on one device, the others on the other. */
const tab = fc.nat(5);
const device = fc.nat(1);
const deliveries = fc.array(
  fc.constantFrom<Delivery[]>('stored', 'reply lost', 'never arrived', 'failed', 'slept', 'twice'),
  {
    maxLength: 4,
  },
);
/** A few seconds, or up to so many minutes. */
const seconds = (minutes: number) =>
  fc.oneof(fc.integer({ min: 1, max: 90 }), fc.integer({ min: 1, max: 60 * minutes }));

/**
 * Each of these three has weight 12, against 4 for each of the fourteen below and 2 for setting
 * the clock. That makes 36 of 94, so more than a third of the drawn steps come from here.
 */
const often = [
  step('study or rest, in seconds', [seconds(40)], (simulation, time) => simulation.pass(time)),
  step('start or pause the pomodoro', [tab], (simulation, tab) =>
    simulation.use(tab, timer => timer.togglePomodoro()),
  ),
  step('start or pause the stopwatch', [tab], (simulation, tab) =>
    simulation.use(tab, timer => timer.toggleLive()),
  ),
];
/**
 * Time passes here too, but up to three hours at once, enough for phases to end and midnight to go
 * by between two actions.
 */
const sometimes = [
  step('study or rest, in seconds', [seconds(180)], (simulation, time) => simulation.pass(time)),
  step('skip the phase', [tab], (simulation, tab) => simulation.skip(tab)),
  step('reset the pomodoro', [tab], (simulation, tab) => simulation.reset(tab)),
  step('stop the stopwatch', [tab], (simulation, tab) => simulation.stop(tab)),
  step('choose another subject', [tab], (simulation, tab) =>
    simulation.use(tab, timer => {
      // Switches between no subject and one. Setting the signal alone writes nothing, so
      // keepSubjects has to follow.
      timer.pomSubject.update(subject => (subject ? '' : 'فیزیک'));
      timer.keepSubjects();
    }),
  ),
  step('write a note', [tab, fc.constantFrom('', 'الف', 'ب')], (simulation, tab, notes) =>
    simulation.tell(tab, notes),
  ),
  step('save', [tab, deliveries, fc.boolean()], (simulation, tab, deliveries, isLeft) =>
    simulation.save(tab, deliveries, isLeft),
  ),
  step('send what is to be saved', [tab, deliveries], (simulation, tab, deliveries) =>
    simulation.sendAside(tab, deliveries),
  ),
  step('lose or find the line', [device], (simulation, device) => simulation.loseOrFindLine(device)),
  step('drop what waits', [tab], (simulation, tab) => simulation.drop(tab)),
  step('sign in as the other student', [tab], (simulation, tab) => simulation.signInOther(tab)),
  step('open a tab', [device], (simulation, device) => simulation.openTab(device)),
  step('close the browser, for seconds', [device, seconds(90)], (simulation, device, time) =>
    simulation.restart(device, time),
  ),
  step(
    'enter by hand the last minutes',
    [fc.constantFrom(...students), fc.integer({ min: 1, max: 60 })],
    (simulation, student, minutes) => simulation.enterByHand(student, minutes),
  ),
];
/**
 * Up to two hours slow or fast. Zero is drawn about half the time, which also lets a clock that
 * was wrong become right again.
 */
const wrongBy = fc.oneof(fc.constant(0), fc.integer({ min: -7200, max: 7200 }));
const setClock = step('set the clock wrong by seconds', [device, wrongBy], (simulation, device, wrong) =>
  simulation.setClock(device, wrong),
);
const begin = step(
  'begin offline with a clock that is wrong by seconds',
  [device, wrongBy],
  async (simulation, device, wrong) => {
    // The clock is set first, so the offline start already happens under the wrong time.
    simulation.setClock(device, wrong);
    await simulation.beginOffline(device);
  },
);

/** Whatever can happen to a student who times study. Most sequences hold some, and about half reach midnight. */
export const randomSteps = (most: number): fc.Arbitrary<Step[]> =>
  fc
    .tuple(
      fc.option(begin, { nil: undefined }),
      fc.array(
        fc.oneof(
          ...often.map(arbitrary => ({ arbitrary, weight: 12 })),
          ...sometimes.map(arbitrary => ({ arbitrary, weight: 4 })),
          { arbitrary: setClock, weight: 2 },
        ),
        { minLength: 3, maxLength: most, size: 'max' },
      ),
    )
    .map(([first, rest]) => (first ? [first, ...rest] : rest));

/** Takes the steps, and throws unless every studied minute is there once. */
export async function expectEveryMinuteOnce(simulation: StudySimulation, steps: Step[]) {
  // The steps run strictly one after another, as each depends on the state the last one left. The
  // simulation is ended even when a step or the check throws, before the next sequence starts.
  try {
    await simulation.begin();
    for (const step of steps) await step(simulation);
    await simulation.check();
  } finally {
    simulation.end();
  }
}
