import { consonants } from './latin-letters';
import { fold } from './spoken-text';

/** In characters, as many as can be typed. Endless texts would keep the server from everybody. */
const LOOKED_THROUGH = 1000;

/** Many texts have the same number; that is rare enough for what is counted here. */
export const hashed = (text: string, kind: number) => {
  let hash = kind;
  for (let at = 0; at < text.length; at++) hash = mixed(hash, text.charCodeAt(at));
  return finished(hash);
};
const mixed = (hash: number, code: number) => Math.imul(hash ^ code, 0x01000193);
function finished(hash: number): number {
  hash = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d);
  hash = Math.imul(hash ^ (hash >>> 12), 0x297a2d39);
  return (hash ^ (hash >>> 15)) >>> 0;
}

/** Hears of a feature each time that it is met. */
type Found = (feature: number) => void;

/** All groups of two to so many letters. */
function letterGroups(found: Found, text: string, longest: number, kind: number): void {
  for (let from = 0; from < text.length; from++) {
    let hash = mixed(kind, text.charCodeAt(from));
    for (let at = from + 1; at < text.length && at < from + longest; at++) {
      hash = mixed(hash, text.charCodeAt(at));
      found(finished(hash));
    }
  }
}

/** Words, each with some of those after it. */
function pairs(found: Found, words: readonly string[], distance: number, kind: number): void {
  for (let at = 0; at < words.length; at++) {
    for (let next = at + 1; next < words.length && next <= at + distance; next++) {
      found(hashed(`${words[at]}+${words[next]}`, kind));
    }
  }
}

export const wordsOf = (message: string) =>
  fold(message.slice(-LOOKED_THROUGH)).slice(-LOOKED_THROUGH).split(' ');

/** A face says as much as a word: whoever laughs about being killed by homework is in no danger. */
export const feelingWords = (message: string) => [
  ...wordsOf(message),
  ...new Set(message.slice(-LOOKED_THROUGH).match(/\p{Extended_Pictographic}/gu)),
];

/**
 * By what messages are told apart, as numbers: groups of letters, words, and pairs of near words. Only consonants are
 * the same in both alphabets, and in most misspellings. What else is known counts as it stands.
 */
export function findFeatures(words: readonly string[], known: readonly string[], found: Found): void {
  const sounds = words.map(consonants);
  letterGroups(found, ` ${words.join(' ')} `, 5, 1);
  letterGroups(found, ` ${sounds.join(' ')} `, 4, 2);
  for (const word of sounds) found(hashed(word, 3));
  pairs(found, sounds, 2, 4);
  const beginnings = words.map(word => word.slice(0, 4));
  pairs(found, beginnings, 8, 5);
  // Twice, or the many groups of letters would outweigh it.
  for (const each of known) for (const kind of [6, 7]) found(hashed(each, kind));
}
