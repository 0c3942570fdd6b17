// Teaches the coach to tell calls for help and sorrow from all other messages: `npm run train:coach`. With `by-writer`
// it says instead how well each writer's messages are told apart by what was learned from the others. Nothing is
// learned from the messages in `held-back/`: they show how well it does with writers it has never seen.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';
import { findFeatures, wordsOf } from '../../server/tavik/built-in/message-features';
import {
  checkOf,
  type Feelings,
  isInDanger,
  mayNeedHelp,
  readerOf,
  SLOTS,
  STEP,
} from '../../server/tavik/built-in/message-kind';

const kinds = ['calls', 'sorrow', 'others'] as const;
interface Example {
  text: string;
  /** The place in `kinds`. */
  kind: number;
}

const linesOf = (path: string) =>
  readFileSync(new URL(path, import.meta.url), 'utf8')
    .split('\n')
    .filter(Boolean);
const examplesIn = (folder: string): Example[] =>
  kinds.flatMap((name, kind) => linesOf(`${folder}/${name}.txt`).map(text => ({ text, kind })));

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
function withVariants(examples: readonly Example[], random: () => number): Example[] {
  const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!;
  const vary = (text: string) =>
    text
      .split(' ')
      .map(word => (alike.has(word) && random() < 0.3 ? oneOf(alike.get(word)!) : word))
      .join(' ');
  const others = examples.filter(({ kind }) => kind === 2);
  const varied = Array.from({ length: VARIANTS }, () =>
    examples.map(({ text, kind }) => {
      const parts = [vary(text)];
      if (random() < 0.25) parts.splice(random() * 2, 0, vary(oneOf(others).text));
      return { text: parts.join(' '), kind };
    }),
  );
  return [...examples, ...varied.flat()];
}

const EPOCHS = 12;
const RATE = 0.5;
const DECAY = 0.001;

/** Logistic regression: a weight of each feature for each kind. */
function fit(
  examples: { features: Set<number>; kind: number }[],
  places: Map<number, number>,
  random: () => number,
) {
  const weights = kinds.map(() => new Float32Array(places.size + 1)); // the last is there in every message
  const steps = kinds.map(() => new Float32Array(places.size + 1).fill(1e-4));
  const rows = examples.map(({ features, kind }) => {
    const known = Int32Array.from([...features].flatMap(feature => places.get(feature) ?? []));
    return { known, kind, scale: 1 / Math.sqrt(known.length || 1) };
  });
  for (let epoch = 0; epoch < EPOCHS; epoch++) {
    for (let at = rows.length - 1; at > 0; at--) {
      const other = Math.floor(random() * (at + 1));
      [rows[at], rows[other]] = [rows[other]!, rows[at]!];
    }
    for (const { known, kind, scale } of rows) {
      const odds = weights.map(each => {
        let sum = 0;
        for (const place of known) sum += each[place]!;
        return Math.exp(sum * scale + each[places.size]!);
      });
      const all = odds.reduce((sum, each) => sum + each);
      odds.forEach((each, at) => {
        const error = each / all - (at === kind ? 1 : 0);
        const [weight, step] = [weights[at]!, steps[at]!];
        for (const place of known) {
          const slope = error * scale + DECAY * weight[place]!;
          step[place]! += slope * slope;
          weight[place]! -= (RATE * slope) / Math.sqrt(step[place]!);
        }
        weight[places.size]! -= 0.02 * error;
      });
    }
  }
  return weights as [Float32Array, Float32Array, Float32Array];
}

function featuresOf(text: string): Set<number> {
  const features = new Set<number>();
  findFeatures(wordsOf(text), feature => features.add(feature));
  return features;
}

const placesOf = (features: Iterable<number>) =>
  new Map([...features].map((feature, place) => [feature, place]));

function learn(given: readonly Example[]): Int8Array {
  const random = randomNumbers();
  const examples = withVariants(given, random).map(({ text, kind }) => ({
    features: featuresOf(text),
    kind,
  }));
  const counts = new Map<number, number>();
  for (const { features } of examples) {
    for (const feature of features) counts.set(feature, (counts.get(feature) ?? 0) + 1);
  }
  const repeated = [...counts].filter(([, count]) => count >= 2 + VARIANTS).map(([feature]) => feature);

  // Of all features with the same slot only the one that says most is kept.
  const all = placesOf(repeated);
  const [danger, sorrow, other] = fit(examples, all, random);
  const kept = new Map<number, { feature: number; says: number }>();
  for (const [feature, place] of all) {
    const most = Math.max(Math.abs(danger[place]! - other[place]!), Math.abs(sorrow[place]! - other[place]!));
    const says = most * Math.sqrt(counts.get(feature)!);
    const slot = feature % SLOTS;
    if (says > (kept.get(slot)?.says ?? 0)) kept.set(slot, { feature, says });
  }
  const places = placesOf([...kept.values()].map(({ feature }) => feature));
  const [forDanger, forSorrow, forOther] = fit(examples, places, random);

  const weights = new Int8Array(3 * (SLOTS + 1));
  const set = (slot: number, place: number) =>
    [forDanger, forSorrow].forEach((each, part) => {
      const steps = Math.round((each[place]! - forOther[place]!) / STEP);
      weights[(part + 1) * (SLOTS + 1) + slot] = Math.max(-127, Math.min(127, steps));
    });
  set(SLOTS, places.size);
  for (const [feature, place] of places) {
    weights[feature % SLOTS] = checkOf(feature);
    set(feature % SLOTS, place);
  }
  return weights;
}

/** Of the messages of each kind, how many get the help text alone, and how many an answer with a hint below it. */
function report(name: string, feelingsIn: (message: string) => Feelings, examples: readonly Example[]): void {
  const figures = kinds.map((each, kind) => {
    const told = examples.filter(example => example.kind === kind).map(({ text }) => feelingsIn(text));
    const percent = (count: number) => `${((100 * count) / told.length).toFixed(1)} %`;
    const help = told.filter(isInDanger).length;
    const hint = told.filter(mayNeedHelp).length - help;
    return `${told.length} ${each}: help ${percent(help)}, hint ${percent(hint)}`;
  });
  console.log([name, ...figures].join('\n  '));
}

const foldersIn = (folder: string) =>
  readdirSync(new URL(folder, import.meta.url)).map(name => ({
    name,
    examples: examplesIn(`${folder}/${name}`),
  }));
const writers = foldersIn('messages');

if (process.argv[2] === 'by-writer') {
  for (const { name, examples } of writers) {
    const others = writers.filter(writer => writer.name !== name);
    report(name, readerOf(learn(others.flatMap(writer => writer.examples))), examples);
  }
} else {
  const weights = learn(writers.flatMap(({ examples }) => examples));
  const file = brotliCompressSync(weights);
  writeFileSync(new URL('../../server/tavik/built-in/message-kind.weights', import.meta.url), file);
  console.log(`${file.length} bytes`);
  for (const { name, examples } of foldersIn('held-back')) report(name, readerOf(weights), examples);
}
