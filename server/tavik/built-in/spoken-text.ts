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
    .replace(/امتحون/g, 'امتحان')
    .replace(/چه ?قدر|چقد(?!ر)/g, 'چقدر')
    .replace(/(?:چه|چی) ?کار/g, 'چکار')
    .replace(/(?<![^ ])چن(?![^ ])/g, 'چند')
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

const plural = '(?:های?)?';
const possessive = '(?:ا?م|ت|ا?ش|مون|تون|شون|مان|تان|شان)?';
const object = '(?:و|رو|را)?';
/** So short a name and one of the other endings are often a word of its own. */
const SHORT_NAME = 3;

/** Finds a name in folded texts: as whole words, with the endings that nouns take. */
export function nameIn(name: string): RegExp {
  const words = loosely(name);
  const isShort = words.replaceAll(' ?', '').length <= SHORT_NAME;
  const endings = isShort ? `${plural}${object}` : `(?:های?|ا?ی)?${possessive}(?:و|رو|را|ه|ست)?`;
  return new RegExp(`(?<![^ ])${words || '$^'}${endings}(?![^ ])`);
}
