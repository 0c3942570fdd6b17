// Teaches the coach, from examples, to tell calls for help and sorrow from all other messages, and what is asked:
// `npm run train:coach`, or only one of its lessons: `npm run train:coach -- wishes`. With `by-writer` it says instead
// how well each writer's messages are told apart by what was learned from the others. What lies in a folder `held-back/`
// shows how well the coach does with writers it has never seen: nothing is learned from it but, for follow-ups, which
// messages are whole by themselves.
import { writeFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';
import {
  checkOf,
  type Classifier,
  classifierFrom,
  classifierOf,
  type Learned,
  toFile,
} from '../../server/tavik/built-in/classifier';
import { feelingWords, findFeatures, hashed } from '../../server/tavik/built-in/message-features';
import { isInDanger, isSad, mayBeInDanger, readerOf } from '../../server/tavik/built-in/message-kind';
import { knownAfter } from '../../server/tavik/built-in/known-before';
import { questionWords } from '../../server/tavik/built-in/labels';
import { ask } from '../../server/tavik/built-in/topics';
import {
  type Example,
  filesIn,
  followUpsIn,
  foldersIn,
  linesOf,
  messageKinds,
  messagesIn,
  questionsIn,
  talksIn,
} from './examples';

/** The same in every run. */
function randomNumbers(): () => number {
  let state = 1;
  return () => (state = (Math.imul(state, 1664525) + 1013904223) >>> 0) / 2 ** 32;
}

const oneOf = <Item>(items: readonly Item[], random: () => number) =>
  items[Math.floor(random() * items.length)]!;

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
  const vary = (text: string) =>
    text
      .split(' ')
      .map(word => (alike.has(word) && random() < 0.3 ? oneOf(alike.get(word)!, random) : word))
      .join(' ');
  const variant = ({ text, label }: Example, besideShare: number): Example => {
    const parts = [vary(text)];
    if (random() < besideShare) parts.splice(random() * 2, 0, vary(oneOf(everyday, random)));
    return { text: parts.join(' '), label };
  };
  const varied = examples.flatMap(example => {
    // Whoever calls for help may ask for something else in the same message.
    const isCall = example.label === 'calls';
    const count = isCall ? 2 * VARIANTS : VARIANTS;
    return Array.from({ length: count }, () => variant(example, isCall ? 0.5 : 0.25));
  });
  return [...examples, ...varied];
}

const EPOCHS = 12;
const RATE = 0.5;
/** Smaller errors are left alone: with hundreds of labels nearly all are, and learning takes a tenth of the time. */
const LEAST_ERROR = 0.002;

interface Lesson {
  step: number;
  /** So many features are kept. */
  slots: number;
  /** What is met less often is left out. */
  least: number;
  /** Examples of one label count like so many at most, or rarer ones would hardly be thought of. */
  most: number;
  /** How strongly weights are drawn to zero. */
  decay: number;
}

type Places = Map<number, number>;
interface Read {
  features: Set<number>;
  label: number;
  weight: number;
}

/** Logistic regression: for each feature, and for what is there in every message, a weight for each label. */
function fit(examples: Read[], places: Places, count: number, decay: number): Float32Array {
  const random = randomNumbers();
  const always = places.size * count;
  const weights = new Float32Array(always + count);
  const steps = new Float32Array(always).fill(1e-4);
  const rows = examples.map(({ features, label, weight }) => {
    const known = Int32Array.from([...features].flatMap(feature => places.get(feature) ?? []));
    return {
      known: known.map(place => place * count),
      label,
      weight,
      scale: 1 / Math.sqrt(known.length || 1),
    };
  });
  const errors = new Float64Array(count);
  const wrong = new Int32Array(count);
  // The last epochs differ by chance, their average hardly does.
  const average = new Float32Array(weights.length);
  for (let epoch = 0; epoch < EPOCHS; epoch++) {
    for (let at = rows.length - 1; at > 0; at--) {
      const other = Math.floor(random() * (at + 1));
      [rows[at], rows[other]] = [rows[other]!, rows[at]!];
    }
    for (const { known, label, weight, scale } of rows) {
      errors.fill(0);
      for (const from of known) for (let at = 0; at < count; at++) errors[at]! += weights[from + at]!;
      let all = 0;
      for (let at = 0; at < count; at++) {
        all += errors[at] = Math.exp(errors[at]! * scale + weights[always + at]!);
      }
      let found = 0;
      for (let at = 0; at < count; at++) {
        errors[at] = (errors[at]! / all - (at === label ? 1 : 0)) * weight;
        weights[always + at]! -= 0.02 * errors[at]!;
        if (Math.abs(errors[at]!) > LEAST_ERROR) wrong[found++] = at;
      }
      for (const from of known) {
        for (let place = 0; place < found; place++) {
          const at = wrong[place]!;
          const slope = errors[at]! * scale + decay * weights[from + at]!;
          steps[from + at]! += slope * slope;
          weights[from + at]! -= (RATE * slope) / Math.sqrt(steps[from + at]!);
        }
      }
    }
    if (epoch < EPOCHS / 2) continue;
    for (let at = 0; at < weights.length; at++) average[at]! += (2 * weights[at]!) / EPOCHS;
  }
  return average;
}

function featuresOf({ words, known = [] }: Given): Set<number> {
  const features = new Set<number>();
  findFeatures(words, known, feature => features.add(feature));
  return features;
}

const placesOf = (features: Iterable<number>): Places =>
  new Map([...features].map((feature, place) => [feature, place]));

interface Given {
  words: readonly string[];
  known?: readonly string[];
  label: string;
}

/** Of all features with the same slot the one that is most often met with one label, compared with all examples. */
function tellingFeatures(examples: Read[], count: number, { slots, least }: Pick<Lesson, 'slots' | 'least'>) {
  const met = new Map<number, number>();
  for (const { features } of examples) {
    for (const feature of features) met.set(feature, (met.get(feature) ?? 0) + 1);
  }
  const places = placesOf([...met].filter(([, times]) => times >= least).map(([feature]) => feature));
  const withLabel = new Float32Array(places.size * count);
  const shares = new Float32Array(count);
  for (const { features, label } of examples) {
    shares[label]! += 1 / examples.length;
    for (const feature of features) {
      const place = places.get(feature);
      if (place !== undefined) withLabel[place * count + label]!++;
    }
  }
  const kept = new Map<number, { feature: number; says: number }>();
  for (const [feature, place] of places) {
    const times = met.get(feature)!;
    let excess = 0;
    for (let at = 0; at < count; at++) {
      excess = Math.max(excess, withLabel[place * count + at]! / times - shares[at]!);
    }
    const says = excess * Math.sqrt(times);
    if (says > (kept.get(feature % slots)?.says ?? 0)) kept.set(feature % slots, { feature, says });
  }
  return [...kept.values()].map(({ feature }) => feature);
}

function learn(given: readonly Given[], { step, slots, least, most, decay }: Lesson): Learned {
  const sizes = new Map<string, number>();
  for (const { label } of given) sizes.set(label, (sizes.get(label) ?? 0) + 1);
  const labels = [...sizes.keys()];
  const places = new Map(labels.map((label, place) => [label, place]));
  const examples = given.map(each => ({
    features: featuresOf(each),
    label: places.get(each.label)!,
    weight: Math.min(1, most / sizes.get(each.label)!),
  }));
  const count = labels.length;
  const chosen = placesOf(tellingFeatures(examples, count, { slots, least }));
  const learned = fit(examples, chosen, count, decay);

  const weights = new Int8Array((count + 1) * (slots + 1));
  const set = (slot: number, place: number) => {
    for (let at = 0; at < count; at++) {
      const weight = Math.round(learned[place * count + at]! / step);
      weights[slot * (count + 1) + at + 1] = Math.max(-127, Math.min(127, weight));
    }
  };
  set(slots, chosen.size);
  for (const [feature, place] of chosen) {
    weights[(feature % slots) * (count + 1)] = checkOf(feature);
    set(feature % slots, place);
  }
  return { labels, step, weights };
}

const percent = (part: number, all: number) => `${((100 * part) / all).toFixed(1)} %`;

const questions = filesIn('questions').flatMap(questionsIn);
const heldBackQuestions = filesIn('questions/held-back').map(name => ({ name, examples: questionsIn(name) }));
const writers = foldersIn('messages').map(name => ({ name, examples: messagesIn(name) }));

/** They tell of a bad mood or of being hurt, and whoever does may hear a caring word. */
const isMood = (label: string) =>
  /^(?:motivation|past-exam|sorrow|advice (?:bullied|hurtful-words|left-out|parents-fighting|sad-friend))$/.test(
    label,
  );

function learnFeelings(messages: readonly Example[]): Learned {
  // No question about study calls for help. With more of them, calls that also ask for something are overlooked.
  const plain = questions
    .filter(question => hashed(question.text, 0) % 20 === 0 && !isMood(question.label))
    .map(({ text }) => ({ text, label: 'others' }));
  // Nor do most messages that go on from an answer, short as they are: those that do are among the messages, too.
  const known = new Set(messages.map(({ text }) => text));
  const later = filesIn('follow-ups')
    .flatMap(followUpsIn)
    .filter(({ text }) => hashed(text, 0) % 6 === 0 && !known.has(text))
    .filter(({ before, label }) => !isMood(before) && !isMood(label) && !/^more (?:feeling|say)$/.test(label))
    .map(({ text }) => ({ text, label: 'others' }));
  const everyday = [...messages.filter(({ label }) => label === 'others'), ...plain].map(({ text }) => text);
  return learn(
    [...withVariants(messages, everyday), ...plain, ...later].map(({ text, label }) => ({
      words: feelingWords(text),
      label,
    })),
    { step: 1 / 4, slots: 148_000, least: 2 + VARIANTS, most: Infinity, decay: 0.001 },
  );
}

/** Of the messages of each kind, how many get the help text alone, a hint where help is, and a caring word. */
function reportFeelings(classify: Classifier, name: string, examples: readonly Example[]): void {
  const figures = messageKinds.flatMap(kind => {
    const told = examples.filter(({ label }) => label === kind).map(({ text }) => readerOf(classify)(text));
    const [help, hint, care] = [isInDanger, mayBeInDanger, isSad].map(judge =>
      percent(told.filter(judge).length, told.length),
    );
    return told.length ? [`${told.length} ${kind}: help ${help}, hint ${hint}, care ${care}`] : [];
  });
  console.log([name, ...figures].join('\n  '));
}

/** They ask for something besides. */
const asks =
  /[؟?]|چ(?:جور|طور|یکار|کار|قدر|قد|ند)|برنامه|کدوم|از کجا|می‌شه|بگو|بده|(?:^| )(?:چی|کی|چه) |یا نه/;

/**
 * Of a message that only tells of sorrow nothing is wanted, unless there is a tip for it. Of one with a question, that is
 * wanted.
 */
function learnQuestions(): Learned {
  const random = randomNumbers();
  const known = new Set(questions.map(({ text }) => text));
  const sad = writers
    .flatMap(({ examples }) => examples)
    .filter(({ text, label }) => label !== 'others' && !asks.test(text) && !known.has(text));
  const beside = sad.map(({ text }) => {
    const question = oneOf(questions, random);
    const both = random() < 0.8 ? [text, question.text] : [question.text, text];
    return { text: both.join(' '), label: question.label };
  });
  const given = [...questions, ...beside, ...sad.map(({ text }) => ({ text, label: 'sorrow' }))];
  return learn(
    given.map(({ text, label }) => ({ words: questionWords(text), label })),
    { step: 1 / 2, slots: 40_000, least: 2, most: 1500, decay: 0.0003 },
  );
}

interface Later extends Example {
  before: string;
}
/** What holds after any tip is learned after several. */
function readFollowUps(): Later[] {
  const random = randomNumbers();
  const tips = [...new Set(questions.map(({ label }) => label))].filter(label => /^advice /.test(label));
  return filesIn('follow-ups')
    .flatMap(followUpsIn)
    .flatMap(example =>
      example.before === 'advice'
        ? [0, 1, 2].map(() => ({ ...example, before: oneOf(tips, random) }))
        : example,
    );
}

function learnLater(examples: readonly Later[], classify: Classifier, lesson: Lesson): Learned {
  const given = examples.map(({ text, before, label }) => {
    const words = questionWords(text);
    return { words, known: knownAfter(before, words, classify(words)), label };
  });
  return learn(given, lesson);
}

/** Whether a message goes on from the one before it. Any question is whole, whatever was asked before. */
function learnLeaning(): Learned {
  const random = randomNumbers();
  const classify = classifierFrom('./questions.weights');
  const followUps = readFollowUps();
  const short = new Set(followUps.map(({ text }) => text));
  // Above all those that the coach itself offers below its answers.
  const offered = Object.values(ask).flatMap(text => Array.from({ length: 30 }, () => text));
  const whole = [...questions.map(({ text }) => text).filter(text => !short.has(text)), ...offered].map(
    text => ({ text, before: oneOf(questions, random).label, label: 'whole' }),
  );
  const talks = talksIn('talks/learned.txt');
  const typed = talks.flatMap(([first, ...others], at) => {
    const [earlier] = talks.at(at - 1)!;
    return [first!, ...others].map((text, place) => ({
      text,
      before: classify(questionWords(place ? first! : earlier!))[0]!.label,
      label: place ? 'leans' : 'whole',
    }));
  });
  const leaning = followUps.map(({ label, ...example }) => ({
    ...example,
    label: label === 'whole' ? label : 'leans',
  }));
  // Those who typed them had nothing else in mind.
  return learnLater([...leaning, ...whole, ...typed, ...typed], classify, {
    step: 1 / 4,
    slots: 60_000,
    least: 2,
    most: Infinity,
    decay: 0.0003,
  });
}

/** What is wanted of a message that goes on from the one before it. */
const learnFollowUps = () =>
  learnLater(
    readFollowUps().filter(({ label }) => label !== 'whole'),
    classifierFrom('./questions.weights'),
    { step: 1 / 2, slots: 40_000, least: 2, most: 500, decay: 0.001 },
  );

function save(learned: Learned, name: string): Classifier {
  const file = brotliCompressSync(toFile(learned));
  writeFileSync(new URL(`../../server/tavik/built-in/${name}.weights`, import.meta.url), file);
  console.log(`${name}: ${file.length} bytes`);
  return classifierOf(learned);
}

const lessons: Record<string, () => void> = {
  messages: () => {
    const classify = save(learnFeelings(writers.flatMap(({ examples }) => examples)), 'message-kind');
    for (const name of foldersIn('held-back')) reportFeelings(classify, name, messagesIn(name));
    for (const { name, examples } of heldBackQuestions) {
      const others = examples.map(({ text }) => ({ text, label: 'others' }));
      reportFeelings(classify, name, others);
    }
  },
  questions: () => {
    const classify = save(learnQuestions(), 'questions');
    for (const { name, examples } of heldBackQuestions) {
      const understood = examples.filter(
        ({ text, label }) => classify(questionWords(text))[0]!.label === label,
      );
      console.log(`  ${name}: ${percent(understood.length, examples.length)} understood`);
    }
  },
  'follow-ups': () => {
    save(learnLeaning(), 'leaning');
    save(learnFollowUps(), 'follow-ups');
  },
};

const asked = process.argv.slice(2);
if (asked[0] === 'by-writer') {
  for (const { name, examples } of writers) {
    const others = writers.filter(writer => writer.name !== name);
    const learned = learnFeelings(others.flatMap(writer => writer.examples));
    reportFeelings(classifierOf(learned), name, examples);
  }
} else for (const name of asked.length ? asked : Object.keys(lessons)) lessons[name]!();
