import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';
import { findFeatures } from './message-features';

export interface Guess {
  label: string;
  /** How likely it is. */
  share: number;
}
/** What a text may be, the likeliest first; by its words, and by what else is known of it. */
export type Classifier = (words: readonly string[], known?: readonly string[]) => Guess[];

/** What was learned from examples. */
export interface Learned {
  labels: readonly string[];
  /** Weights are whole numbers of such steps: large ones make a small file, and rarer labels less certain. */
  step: number;
  /**
   * A row for each slot: a check byte, by which most features that were never learned are told from the one that was,
   * and what it says for each label. The last row holds what is said before any feature.
   */
  weights: Int8Array;
}

export const checkOf = (feature: number) => feature >> 25 || 1;

export function classifierOf({ labels, step, weights }: Learned): Classifier {
  const row = labels.length + 1;
  const slots = weights.length / row - 1;
  const metIn = new Uint32Array(slots);
  let reading = 0;

  return (words, known = []) => {
    reading++;
    let met = 0;
    const sums = new Float64Array(labels.length);
    const add = (slot: number) => {
      for (let at = 0, from = slot * row + 1; at < sums.length; at++) sums[at]! += weights[from + at]!;
    };
    findFeatures(words, known, feature => {
      const slot = feature % slots;
      if (weights[slot * row] !== checkOf(feature) || metIn[slot] === reading) return;
      metIn[slot] = reading;
      met++;
      add(slot);
    });
    const scale = 1 / Math.sqrt(met || 1);
    for (let at = 0; at < sums.length; at++) sums[at]! *= scale;
    add(slots);
    const odds = sums.map(sum => Math.exp(sum * step));
    const all = odds.reduce((sum, each) => sum + each, 0);
    return labels
      .map((label, at) => ({ label, share: odds[at]! / all }))
      .sort((one, other) => other.share - one.share);
  };
}

/** In a file the labels and the step stand on a line before the weights. */
export function toFile({ labels, step, weights }: Learned): Buffer {
  return Buffer.concat([Buffer.from(`${JSON.stringify({ labels, step })}\n`), Buffer.from(weights.buffer)]);
}

/** From a file beside this one, which `npm run train:coach` has written. */
export function classifierFrom(name: string): Classifier {
  const file = brotliDecompressSync(readFileSync(new URL(name, import.meta.url)));
  const end = file.indexOf('\n');
  const { labels, step } = JSON.parse(file.toString('utf8', 0, end)) as Omit<Learned, 'weights'>;
  return classifierOf({ labels, step, weights: new Int8Array(file.subarray(end + 1)) });
}
