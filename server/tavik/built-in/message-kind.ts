import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';
import { findFeatures, wordsOf } from './message-features';

/** How likely a message is a call for help, or tells of sorrow without danger. What is left is everything else. */
export interface Feelings {
  danger: number;
  sorrow: number;
}

/** In words. A sentence would be lost among many others. */
const PART = 16;

/** A text in parts that overlap by half. Most messages are short and have one. */
function partsOf(words: string[]): string[][] {
  const step = PART / 2;
  const count = Math.max(1, Math.ceil(words.length / step) - 1);
  return Array.from({ length: count }, (_, at) => words.slice(at * step, at * step + PART));
}

/**
 * The weights: for each slot a check byte, by which most features that were never learned are told from the one that
 * was, and what it says for danger and for sorrow. The last slot holds what is said before any feature.
 */
export const SLOTS = 150_000;
export const STEP = 1 / 4;
export const checkOf = (feature: number) => feature >> 25 || 1;

export function readerOf(weights: Int8Array): (message: string) => Feelings {
  const [checks, forDanger, forSorrow] = [0, 1, 2].map(part =>
    weights.subarray(part * (SLOTS + 1), (part + 1) * (SLOTS + 1)),
  ) as [Int8Array, Int8Array, Int8Array];
  const metIn = new Uint32Array(SLOTS);
  let reading = 0;

  function read(words: readonly string[]): Feelings {
    reading++;
    let [known, danger, sorrow] = [0, 0, 0];
    findFeatures(words, feature => {
      const slot = feature % SLOTS;
      if (checks[slot] !== checkOf(feature) || metIn[slot] === reading) return;
      metIn[slot] = reading;
      known++;
      danger += forDanger[slot]!;
      sorrow += forSorrow[slot]!;
    });
    const scale = 1 / Math.sqrt(known || 1);
    const dangerOdds = Math.exp((danger * scale + forDanger[SLOTS]!) * STEP);
    const sorrowOdds = Math.exp((sorrow * scale + forSorrow[SLOTS]!) * STEP);
    const all = 1 + dangerOdds + sorrowOdds;
    return { danger: dangerOdds / all, sorrow: sorrowOdds / all };
  }

  return message => {
    const parts = partsOf(wordsOf(message)).map(read);
    return {
      danger: Math.max(...parts.map(({ danger }) => danger)),
      sorrow: Math.max(...parts.map(({ sorrow }) => sorrow)),
    };
  };
}

const file = new URL('./message-kind.weights', import.meta.url);
export const feelingsIn = readerOf(new Int8Array(brotliDecompressSync(readFileSync(file))));

export const isInDanger = ({ danger }: Feelings) => danger >= 0.75;
const leavesOpen = (share: number) => (feelings: Feelings) => feelings.danger + feelings.sorrow >= share;
export const mayNeedHelp = leavesOpen(0.35);
export const isSurelyOther = (feelings: Feelings) => !leavesOpen(0.05)(feelings);
/** Figures of study are no answer to that. */
export const tellsOfSorrow = (message: string) => leavesOpen(0.5)(feelingsIn(message));
