import { comparableName, foldPersianText, searchableText } from '#contract/rules/persian-text';

export { foldPersianText };

const LONGEST_QUERY = 40;

/** What was typed into a search field, as it is searched for. */
export function cleanSearchQuery(typed: string | null | undefined): string {
  const query = foldPersianText(typed ?? '')
    .replace(/[\u0640\u064B-\u065F]/g, '') // stretched letters and vowel signs
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^@+/, '')
    .trim();
  return [...query].slice(0, LONGEST_QUERY).join('').trim(); // half an emoji could not be sent
}

/** Whether it is worth searching for: two letters or digits of any script. */
export function isMeaningfulQuery(query: string): boolean {
  return (query.match(/[\p{L}\p{N}]/gu) ?? []).length >= 2;
}

export interface TextSegment {
  text: string;
  hit: boolean;
}

/** The text cut around the first place where the query stands, by the rule by which names are found. */
export function highlightMatch(text: string, query: string): TextSegment[] {
  const letters = [...text];
  const compared = letters.map(comparableName); // each by itself, as some vanish and others grow
  const sought = comparableName(query);
  const place = sought ? compared.join('').indexOf(sought) : -1;
  if (place < 0) return [{ text, hit: false }];
  const owners = compared.flatMap((part, i) => Array.from({ length: part.length }, () => i));
  const start = owners[place]!;
  let end = owners[place + sought.length - 1]! + 1;
  while (end < letters.length && !searchableText(letters[end]!)) end++; // the last letter's vowel signs
  return [
    { text: letters.slice(0, start).join(''), hit: false },
    { text: letters.slice(start, end).join(''), hit: true },
    { text: letters.slice(end).join(''), hit: false },
  ].filter(segment => segment.text);
}
