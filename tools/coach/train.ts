// Teaches the coach, from examples, to tell calls for help and sorrow from all other messages, and what is asked:
// `npm run train:coach`, or only one of its lessons: `npm run train:coach -- wishes`. With `by-writer` it says instead
// how well each writer's messages are told apart by what was learned from the others. Nothing is learned from what lies
// in a folder `held-back/`: it shows how well the coach does with writers it has never seen.
import { writeFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';
import { checkOf, type Classifier, classifierOf, type Scale } from '../../server/tavik/built-in/classifier';
import { findFeatures, wordsOf } from '../../server/tavik/built-in/message-features';
import { feelingsScale, isInDanger, mayNeedHelp, readerOf } from '../../server/tavik/built-in/message-kind';
import { followUpScale, meanings, wordsAfter } from '../../server/tavik/built-in/kind-after';
import { questionKinds, questionScale, questionWords } from '../../server/tavik/built-in/question-kind';
import { readyScale } from '../../server/tavik/built-in/ready-answers';
import { wishScale } from '../../server/tavik/built-in/wish';
import {
  type Example,
  type QuestionExample,
  filesIn,
  followUpsIn,
  foldersIn,
  linesOf,
  marksOf,
  messageKinds,
  messagesIn,
  questionsIn,
} from './examples';

/** The same in every run. */
function randomNumbers(): () => number {
  let state = 1;
  return () => (state = (Math.imul(state, 1664525) + 1013904223) >>> 0) / 2 ** 32;
}

const alike = new Map(
  linesOf('alike.txt').flatMap(line => {
    const words = line.split(' ').map(word => word.replaceAll('\u200C', ' '));
    return words.map((word): [string, string[]] => [word, words]);
  }),
);

/** So many more of each example, with other words of the same sort in it, now and then beside an everyday message. */
const VARIANTS = 2;
function withVariants(examples: readonly Example[], everyday: readonly string[]): Example[] {
  const random = randomNumbers();
  const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!;
  const vary = (text: string) =>
    text
      .split(' ')
      .map(word => (alike.has(word) && random() < 0.3 ? oneOf(alike.get(word)!) : word))
      .join(' ');
  const variant = ({ text, kind }: Example, besideShare: number): Example => {
    const parts = [vary(text)];
    if (random() < besideShare) parts.splice(random() * 2, 0, vary(oneOf(everyday)));
    return { text: parts.join(' '), kind };
  };
  const varied = examples.flatMap(example => {
    // Whoever calls for help may ask for something else in the same message.
    const isCall = example.kind === 0;
    const count = isCall ? 2 * VARIANTS : VARIANTS;
    return Array.from({ length: count }, () => variant(example, isCall ? 0.5 : 0.25));
  });
  return [...examples, ...varied];
}

const EPOCHS = 12;
const RATE = 0.5;

interface Lesson extends Scale {
  /** So many features are kept. */
  slots: number;
  /** What is met less often is left out. */
  least: number;
  /** Examples of one kind count like so many at most, or rarer kinds would hardly be thought of. */
  most: number;
  /** How strongly weights are drawn to zero. */
  decay: number;
  wordsOf(text: string): string[];
}

type Places = Map<number, number>;
interface Read {
  features: Set<number>;
  kind: number;
  weight: number;
}

/** Logistic regression: for each feature, and for what is there in every message, a weight for each kind. */
function fit(examples: Read[], places: Places, { kinds, decay }: Lesson, random: () => number): Float32Array {
  const always = places.size * kinds;
  const weights = new Float32Array(always + kinds);
  const steps = new Float32Array(always).fill(1e-4);
  const rows = examples.map(({ features, kind, weight }) => {
    const known = Int32Array.from([...features].flatMap(feature => places.get(feature) ?? []));
    return {
      known: known.map(place => place * kinds),
      kind,
      weight,
      scale: 1 / Math.sqrt(known.length || 1),
    };
  });
  const errors = new Float64Array(kinds);
  // The last epochs differ by chance, their average hardly does.
  const average = new Float32Array(weights.length);
  for (let epoch = 0; epoch < EPOCHS; epoch++) {
    for (let at = rows.length - 1; at > 0; at--) {
      const other = Math.floor(random() * (at + 1));
      [rows[at], rows[other]] = [rows[other]!, rows[at]!];
    }
    for (const { known, kind, weight, scale } of rows) {
      errors.fill(0);
      for (const from of known) for (let at = 0; at < kinds; at++) errors[at]! += weights[from + at]!;
      let all = 0;
      for (let at = 0; at < kinds; at++) {
        all += errors[at] = Math.exp(errors[at]! * scale + weights[always + at]!);
      }
      for (let at = 0; at < kinds; at++) {
        errors[at] = (errors[at]! / all - (at === kind ? 1 : 0)) * weight;
        weights[always + at]! -= 0.02 * errors[at]!;
      }
      for (const from of known) {
        for (let at = 0; at < kinds; at++) {
          const slope = errors[at]! * scale + decay * weights[from + at]!;
          steps[from + at]! += slope * slope;
          weights[from + at]! -= (RATE * slope) / Math.sqrt(steps[from + at]!);
        }
      }
    }
    if (epoch >= EPOCHS / 2) weights.forEach((weight, at) => (average[at]! += (2 * weight) / EPOCHS));
  }
  return average;
}

function featuresOf(words: string[]): Set<number> {
  const features = new Set<number>();
  findFeatures(words, feature => features.add(feature));
  return features;
}

const placesOf = (features: Iterable<number>): Places =>
  new Map([...features].map((feature, place) => [feature, place]));

function learn(given: readonly Example[], lesson: Lesson): Int8Array {
  const { kinds, step, slots, least } = lesson;
  const random = randomNumbers();
  const sizes = new Map<number, number>();
  for (const { kind } of given) sizes.set(kind, (sizes.get(kind) ?? 0) + 1);
  const examples = given.map(({ text, kind }) => ({
    features: featuresOf(lesson.wordsOf(text)),
    kind,
    weight: Math.min(1, lesson.most / sizes.get(kind)!),
  }));
  const counts = new Map<number, number>();
  for (const { features } of examples) {
    for (const feature of features) counts.set(feature, (counts.get(feature) ?? 0) + 1);
  }
  const repeated = [...counts].filter(([, count]) => count >= least).map(([feature]) => feature);
  /** How much more or less it says for each kind than for the last. */
  const said = (weights: Float32Array, place: number) => {
    const own = weights.subarray(place * kinds, (place + 1) * kinds);
    return own.subarray(0, -1).map(each => each - own.at(-1)!);
  };

  // Of all features with the same slot only the one that says most is kept.
  const all = placesOf(repeated);
  const first = fit(examples, all, lesson, random);
  const kept = new Map<number, { feature: number; says: number }>();
  for (const [feature, place] of all) {
    const says = Math.max(...said(first, place).map(Math.abs)) * Math.sqrt(counts.get(feature)!);
    const slot = feature % slots;
    if (says > (kept.get(slot)?.says ?? 0)) kept.set(slot, { feature, says });
  }
  const places = placesOf([...kept.values()].map(({ feature }) => feature));
  const second = fit(examples, places, lesson, random);

  const weights = new Int8Array(kinds * (slots + 1));
  const set = (slot: number, place: number) =>
    said(second, place).forEach((each, part) => {
      weights[(part + 1) * (slots + 1) + slot] = Math.max(-127, Math.min(127, Math.round(each / step)));
    });
  set(slots, places.size);
  for (const [feature, place] of places) {
    weights[feature % slots] = checkOf(feature);
    set(feature % slots, place);
  }
  return weights;
}

const percent = (part: number, all: number) => `${((100 * part) / all).toFixed(1)} %`;

const OTHER = messageKinds.indexOf('others');
const feelings: Lesson = {
  ...feelingsScale,
  ...{ slots: 148_000, least: 2 + VARIANTS, most: Infinity, decay: 0.001 },
  wordsOf,
};
const questions = filesIn('questions').flatMap(questionsIn);
const leaning = filesIn('follow-ups').flatMap(followUpsIn);
const moods = new Set((['motivation', 'past-exam'] as const).map(kind => questionKinds.indexOf(kind)));
const heldBackQuestions = filesIn('questions/held-back').map(name => ({ name, examples: questionsIn(name) }));

function learnFeelings(messages: readonly Example[]): Classifier & { weights: Int8Array } {
  // No question about study calls for help, but whoever tells of a bad mood may hear a caring word. With more of them,
  // calls that also ask for something are overlooked.
  const plain = questions
    .filter(({ kind }, at) => at % 20 === 0 && !moods.has(kind))
    .map(({ text }) => ({ text, kind: OTHER }));
  const everyday = [...messages.filter(({ kind }) => kind === OTHER), ...plain].map(({ text }) => text);
  const weights = learn([...withVariants(messages, everyday), ...plain], feelings);
  return Object.assign(classifierOf(weights, feelings), { weights });
}

/** Of the messages of each kind, how many get the help text alone, and how many an answer with a hint below it. */
function reportFeelings(classify: Classifier, name: string, examples: readonly Example[]): void {
  const figures = messageKinds.flatMap((each, kind) => {
    const told = examples
      .filter(example => example.kind === kind)
      .map(({ text }) => readerOf(classify)(text));
    const help = told.filter(isInDanger).length;
    const hint = told.filter(mayNeedHelp).length - help;
    const [helped, hinted] = [help, hint].map(count => percent(count, told.length));
    return told.length ? [`${told.length} ${each}: help ${helped}, hint ${hinted}`] : [];
  });
  console.log([name, ...figures].join('\n  '));
}

const splits = (text: string) => text.split(' ');
const withMarks = <Leaning extends { text: string; marks: string[] }>(example: Leaning) => ({
  ...example,
  text: wordsAfter(example.marks, wordsOf(example.text).join(' ')).join(' '),
});

/** From questions, and shows how well it does with those of others. */
function learnPart(
  name: string,
  part: 'kind' | 'answer' | 'wish',
  lesson: Omit<Lesson, 'least' | 'decay'>,
  more: readonly QuestionExample[] = [],
): void {
  const examplesOf = (all: readonly QuestionExample[]) =>
    all.flatMap(({ text, [part]: kind }) => (kind < 0 ? [] : [{ text, kind }]));
  const words = (each: QuestionExample) => ({ ...each, text: lesson.wordsOf(each.text).join(' ') });
  const given = examplesOf([...questions.map(words), ...more]);
  const weights = learn(given, { ...lesson, least: 2, decay: 0.0003, wordsOf: splits });
  save(weights, name);
  const classify = classifierOf(weights, lesson);
  for (const { name: writer, examples } of heldBackQuestions) {
    const asked = examplesOf(examples.map(words));
    const understood = asked.filter(({ text, kind }) => {
      const shares = classify(splits(text));
      return shares[kind] === Math.max(...shares);
    });
    console.log(`  ${writer}: ${percent(understood.length, asked.length)} of ${asked.length} understood`);
  }
}

/** A question is whole by itself wherever it comes. Most are about what was spoken of before. */
function learnFollowUps(): void {
  const random = randomNumbers();
  const short = new Set(leaning.map(({ text }) => text));
  const whole = questions
    .filter(({ text }) => !short.has(text))
    .map(example => {
      const before = random() < 0.5 ? example : questions[Math.floor(random() * questions.length)]!;
      return { text: example.text, kind: meanings.indexOf('whole'), marks: marksOf(before) };
    });
  const examples = [...leaning, ...whole].map(withMarks);
  const lesson = { ...followUpScale, slots: 8000, least: 2, most: 4000, decay: 0.0003 };
  save(learn(examples, { ...lesson, wordsOf: splits }), 'follow-up');
}

function save(weights: Int8Array, name: string): void {
  const file = brotliCompressSync(weights);
  writeFileSync(new URL(`../../server/tavik/built-in/${name}.weights`, import.meta.url), file);
  console.log(`${name}: ${file.length} bytes`);
}

const writers = foldersIn('messages').map(name => ({ name, examples: messagesIn(name) }));

function learnMessages(): void {
  const classify = learnFeelings(writers.flatMap(({ examples }) => examples));
  save(classify.weights, 'message-kind');
  for (const name of foldersIn('held-back')) reportFeelings(classify, name, messagesIn(name));
  for (const { name, examples } of heldBackQuestions) {
    const others = examples.map(({ text }) => ({ text, kind: OTHER }));
    reportFeelings(classify, name, others);
  }
}

const lessons: Record<string, () => void> = {
  kinds: () =>
    learnPart('question-kind', 'kind', {
      ...questionScale,
      slots: 37_000,
      most: 3000,
      wordsOf: questionWords,
    }),
  answers: () =>
    learnPart(
      'ready-answers',
      'answer',
      { ...readyScale, slots: 9600, most: Infinity, wordsOf },
      leaning.map(withMarks),
    ),
  wishes: () =>
    learnPart(
      'wish',
      'wish',
      { ...wishScale, slots: 14_000, most: Infinity, wordsOf: questionWords },
      leaning.map(withMarks),
    ),
  'follow-ups': learnFollowUps,
  messages: learnMessages,
};

const [asked] = process.argv.slice(2);
if (asked === 'by-writer') {
  for (const { name, examples } of writers) {
    const others = writers.filter(writer => writer.name !== name);
    reportFeelings(learnFeelings(others.flatMap(writer => writer.examples)), name, examples);
  }
} else for (const name of asked ? [asked] : Object.keys(lessons)) lessons[name]!();
