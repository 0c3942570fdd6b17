import type { Guess } from './classifier';
import { kindOf, wantedOf } from './labels';
import { sortOf } from './second-words/by-sort';

/**
 * What is known of a message besides its words: what the question before was about and what the message means by itself,
 * each also with every word. Of a tip with few examples its sort says more.
 */
export function knownAfter(before: string, words: readonly string[], guesses: readonly Guess[]): string[] {
  const [alone] = guesses as [Guess];
  const sort = sortOf.get(wantedOf(before) ?? before);
  const earlier = [before, kindOf(before), `${sort}`].map(part => `<${part}>`);
  const meanings = guesses.slice(0, 2).flatMap(({ label }) => [`=${label}`, `=${kindOf(label)}`]);
  const beginnings = words.map(word => word.slice(0, 4));
  const both = (some: string[], others: string[]) => some.flatMap(one => others.map(other => one + other));
  return [
    ...[...earlier, ...meanings, `${alone.label === before}`, `${Math.round(5 * alone.share)}`],
    ...both(earlier, [...beginnings, ...meanings]),
    ...both([`=${kindOf(alone.label)}`], beginnings),
  ];
}
