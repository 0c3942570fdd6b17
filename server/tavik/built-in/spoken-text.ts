import { searchableText } from '#contract/rules/persian-text';

/** A text as words with single spaces between them, whether it is written or spoken language. */
export function fold(text: string): string {
  return searchableText(text.replaceAll('\u200C', ' '))
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()
    .replace(/خوان/g, 'خون')
    .replace(/خونده ?ا(?=م|ی)/g, 'خوند')
    .replace(/توان/g, 'تون')
    .replace(/کدام/g, 'کدوم')
    .replace(/نیوتون/g, 'نیوتن')
    .replace(/امت(?:حون|احن|حن|خان|هان)/g, 'امتحان')
    .replace(/چه? ?قدر?/g, 'چقدر')
    .replace(/(?:چه|چی) ?جور/g, 'چجور')
    .replace(/(?:چه|چی) ?کار/g, 'چکار')
    .replace(/(?<![^ ])چن(?=تا|(?![^ ]))/g, 'چند')
    .replace(/(?<![^ ])صب(?=ا?(?![^ ]))/g, 'صبح')
    .replace(/ها ?یم/g, 'هام');
}

/** Matches a phrase whether or not it is typed with spaces. */
const loosely = (phrase: string) => [...fold(phrase).replaceAll(' ', '')].join(' ?');

/**
 * Tells whether a folded text holds one of the phrases, from the start of a word on. A … in a phrase stands for a few
 * other words.
 */
export function holds(...phrases: string[]): (folded: string) => boolean {
  const patterns = phrases.map(phrase => phrase.split('…').map(loosely).join('.{0,30}'));
  const pattern = new RegExp(`(?:^| )(?:${patterns.join('|')})`);
  return folded => pattern.test(folded);
}

/** Where a name stands in a text. */
export interface Place {
  from: number;
  to: number;
}

const plural = '(?:های?)?';
const possessive = '(?:ا?م|ت|ا?ش|مون|تون|شون|مان|تان|شان)?';
const object = '(?:و|رو|را)?';
const endings = new RegExp(`(?:های?|ا?ی)?${possessive}(?:و|رو|را|ه|ست)?(?![^ ])`, 'y');
/** So short a name and one of the other endings are often a word of its own. */
const SHORT_NAME = 3;
const shortEndings = new RegExp(`${plural}${object}(?![^ ])`, 'y');

/**
 * Finds a name in a folded text: as whole words, with the endings that nouns take, typed with spaces or without.
 * Students choose such names, and a pattern made of one can take minutes.
 */
export function nameIn(name: string): (folded: string) => Place | undefined {
  const letters = fold(name).replaceAll(' ', '');
  const ending = letters.length <= SHORT_NAME ? shortEndings : endings;
  const endAt = (folded: string, from: number): number | undefined => {
    let to = from;
    for (let index = 0; index < letters.length; index++) {
      if (index && folded[to] === ' ') to++;
      if (folded[to++] !== letters[index]) return undefined;
    }
    ending.lastIndex = to;
    return ending.test(folded) ? ending.lastIndex : undefined;
  };
  return folded => {
    // Nearly always this says already that it isn't there, and much faster.
    let from = letters && folded.replaceAll(' ', '').includes(letters) ? 0 : -1;
    while (from >= 0) {
      const to = endAt(folded, from);
      if (to) return { from, to };
      const space = folded.indexOf(' ', from);
      from = space < 0 ? -1 : space + 1;
    }
    return undefined;
  };
}
