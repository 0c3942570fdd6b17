import { foldPersianText, searchableText } from '#contract/rules/persian-text';

const MAX_TAGS = 4;

const HALF_SPACE = '\u200c';

/** What rooms are often about, each with how such a word may begin. */
const TOPICS: [tag: string, ...beginnings: string[]][] = [
  ['کنکور', 'کنکور', 'پشت‌کنکور'],
  ['نهایی', 'نهایی'],
  ['تیزهوشان', 'تیزهوش', 'سمپاد'],
  ['تجربی', 'تجربی'],
  ['انسانی', 'انسانی'],
  ['ریاضی', 'ریاضی', 'حسابان', 'هندسه', 'گسسته', 'مثلثات'],
  ['فیزیک', 'فیزیک'],
  ['شیمی', 'شیمی'],
  ['زیست', 'زیست'],
  ['ادبیات', 'ادبیات', 'ادبی', 'فنون'],
  ['عربی', 'عربی'],
  ['دینی', 'دینی', 'معارف'],
  ['زبان', 'زبان', 'انگلیسی', 'آیلتس', 'تافل'],
  ['تاریخ', 'تاریخ'],
  ['فلسفه', 'فلسفه'],
  ['برنامه‌نویسی', 'برنامه‌نویس', 'کدنویس'],
  ['دانشگاه', 'دانشگاه', 'دانشجو', 'ارشد', 'دکترا'],
  ['تست', 'تست'],
  ['آزمون', 'آزمون'],
  ['پومودورو', 'پومودورو'],
];

/** The words as they are searched for. One with a half-space is found written apart and written together. */
export function wordsOf(...texts: (string | null | undefined)[]): string[] {
  const found = texts.join(' ').match(/[\p{L}\p{M}\p{N}\u200c]+/gu) ?? [];
  const words = found.flatMap(word => [...word.split(HALF_SPACE), word]).map(searchableText);
  return [...new Set(words.filter(Boolean))];
}

/** What was typed, as the beginnings of words that a room must all have. */
export const beginningsOf = (typed: string): string[] =>
  (typed.match(/[\p{L}\p{M}\p{N}]+/gu) ?? []).map(searchableText).filter(Boolean);

/** What the host has marked with #, then what else the room is about. */
export function tagsOf(title: string, description?: string | null): string[] {
  const text = `${title} ${description ?? ''}`;
  const marked = [...text.matchAll(/#([\p{L}\p{M}\p{N}_\u200c]{2,30})/gu)].map(([, tag]) =>
    foldPersianText(tag!),
  );
  const words = wordsOf(text);
  const about = TOPICS.filter(([, ...beginnings]) =>
    words.some(word => beginnings.some(beginning => word.startsWith(searchableText(beginning)))),
  );
  return [...new Set([...marked, ...about.map(([tag]) => tag)])].slice(0, MAX_TAGS);
}

/** A title as it is put in order: by its first letter or digit. Letters that are sought alike still differ here. */
export const sortTitleOf = (title: string) =>
  foldPersianText(title)
    .toLowerCase()
    .replace(/[\u0640\u064B-\u065F]/g, '')
    .replace(/^[^\p{L}\p{N}]+/u, '') || title;

/** On one line, without characters that are not seen but turn the text around. */
export function displayText(text: string): string {
  return text
    .replace(/[\u202a-\u202e\u2066-\u2069]/g, '')
    .replace(/\s+/g, ' ')
    .trim();
}
