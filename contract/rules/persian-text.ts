import { toLatinDigits } from './digits';

/** Letters as Arabic keyboards write them become Persian, and digits Latin, each in its place. */
export function foldPersianText(text: string): string {
  return toLatinDigits(text)
    .replace(/[\u064A\u0649]/g, '\u06CC')
    .replace(/\u0643/g, '\u06A9');
}

/**
 * Pieces of a text, none of which begins with a sign that belongs to the letter before it. No letter of a language has
 * so many signs: to put those of one in order takes minutes if there are enough of them.
 */
const pieces = /.{1,100}\p{M}{0,30}/gsu;

/**
 * In the letters that are usual. One such as ﷺ stands for eighteen, so a text of nothing else is cut: it stays about as
 * long as it was.
 */
function inUsualLetters(text: string): string {
  const longest = 2 * text.length + 20;
  let usual = '';
  for (const [piece] of text.matchAll(pieces)) {
    usual += piece.normalize('NFKC');
    if (usual.length > longest) return usual.slice(0, longest);
  }
  return usual;
}

/**
 * A text as it is kept to be searched: however a word was typed, it is found. The half-space goes, since many leave
 * it out and others type a space.
 */
export function searchableText(text: string): string {
  return foldPersianText(inUsualLetters(text).toLowerCase())
    .replace(/[\u0640\u064B-\u065F\u0670\u200B-\u200F\u2060\uFEFF]/g, '') // stretched letters, vowel signs, joiners
    .replace(/[آأإٱ]/g, 'ا')
    .replace(/[ةۀە]/g, 'ه')
    .replace(/ؤ/g, 'و')
    .replace(/ئ/g, 'ی');
}

/** A name as it is compared: a student may type its words joined, apart or with a half-space. */
export function comparableName(name: string): string {
  return searchableText(name).replace(/\s/g, '');
}
