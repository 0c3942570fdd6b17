import { foldPersianText } from '#contract/rules/persian-text';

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

/** The text cut around the first place where the query stands, however either was typed. */
export function highlightMatch(text: string, query: string): TextSegment[] {
  const [whole, sought] = [text, query].map(part => foldPersianText(part).toLowerCase()) as [string, string];
  // A few letters grow when they are made small, and then the places don't agree.
  const start = sought && whole.length === text.length ? whole.indexOf(sought) : -1;
  if (start < 0) return [{ text, hit: false }];
  const end = start + sought.length;
  return [
    { text: text.slice(0, start), hit: false },
    { text: text.slice(start, end), hit: true },
    { text: text.slice(end), hit: false },
  ].filter(segment => segment.text);
}
