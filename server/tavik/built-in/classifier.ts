import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';
import { findFeatures } from './message-features';

/** How likely it is that a text is of each kind. */
export type Classifier = (words: readonly string[]) => number[];

export interface Scale {
  kinds: number;
  /** Weights are whole numbers of such steps: large ones make a small file, and rarer kinds less certain. */
  step: number;
}

export const checkOf = (feature: number) => feature >> 25 || 1;

/**
 * The weights: for each slot a check byte, by which most features that were never learned are told from the one that
 * was, and what it says for each kind but the last. The last slot holds what is said before any feature.
 */
export function classifierOf(weights: Int8Array, { kinds, step }: Scale): Classifier {
  const length = weights.length / kinds;
  const [checks, ...says] = Array.from({ length: kinds }, (_, part) =>
    weights.subarray(part * length, (part + 1) * length),
  ) as [Int8Array, ...Int8Array[]];
  const slots = length - 1;
  const metIn = new Uint32Array(slots);
  let reading = 0;

  return words => {
    reading++;
    let known = 0;
    const sums = says.map(() => 0);
    findFeatures(words, feature => {
      const slot = feature % slots;
      if (checks[slot] !== checkOf(feature) || metIn[slot] === reading) return;
      metIn[slot] = reading;
      known++;
      for (let kind = 0; kind < sums.length; kind++) sums[kind]! += says[kind]![slot]!;
    });
    const scale = 1 / Math.sqrt(known || 1);
    const odds = says.map((own, kind) => Math.exp((sums[kind]! * scale + own[slots]!) * step));
    const all = odds.reduce((sum, each) => sum + each, 1);
    return [...odds, 1].map(each => each / all);
  };
}

/** From a file beside this one, which `npm run train:coach` has written. */
export const classifierFrom = (name: string, scale: Scale): Classifier =>
  classifierOf(new Int8Array(brotliDecompressSync(readFileSync(new URL(name, import.meta.url)))), scale);
