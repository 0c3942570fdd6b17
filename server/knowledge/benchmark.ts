/*
 * Fills a fresh account with notes and cards, then times four requests and compares each median
 * with that of a cheap one, so that the verdict is a ratio and not a number of milliseconds.
 */
import { randomUUID } from 'node:crypto';
// Measures search and the review queue of a student with 5,000 notes and 20,000 cards, beside the totals of today.
import type { FlashDeck } from '#contract/knowledge';
import { startBenchmark } from '../test/benchmark';
import { addNote } from './notes';

const NOTES = 5000;
const CARDS = 20_000;
const TIMES_TODAY = 20;

const words =
  'قندکافت ماده زمینه سیتوپلاسم انجام می‌شود اکسیژن نیاز ندارد پیرووات وارد راکیزه شتاب نمودار سرعت زمان سطح زیر جابه‌جایی نشان دهد مشتق تابع بیرونی ضرب درونی'.split(
    ' ',
  );
const sentence = (length: number) =>
  Array.from({ length }, () => words[Math.floor(Math.random() * words.length)]).join(' ');

const { sql, now, userId, request, measure, end } = await startBenchmark();
// Through addNote, since it also derives the search text that a plain insert would leave to the
// caller.
for (let i = 0; i < NOTES; i++) {
  // Only for i = 0, 1000, 2000, 3000 and 4000, so five notes hold the rare word.
  const content = i % 1000 ? sentence(120) : `${sentence(60)} هلیکاز ${sentence(60)}`;
  await addNote(sql, { userId, id: randomUUID() }, { title: sentence(4), content, tags: 'مرور، کنکور' }, now);
}
const { data: deck } = (await request('POST', '/knowledge/decks', { name: 'لغت' })).json<{
  data: FlashDeck;
}>();
// Due dates run from 30 days ago to 29 days ahead, so about half the cards are due.
await sql`
  insert into knowledge.cards (deck_id, front, back, created_at, due)
  select ${deck.id}, 'سوال ' || n, 'پاسخ ' || n, now(), ${now}::timestamptz + (n % 60 - 30) * interval '1 day'
  from generate_series(1, ${CARDS}) n`;
await sql`analyze`;

const today = await measure('totals of today', () => request('GET', '/study/stats/today'));
/**
 * Typed with Arabic letters, unlike in the notes.
 */
const rare = encodeURIComponent('هليكاز');
const common = encodeURIComponent('می‌شود');
const medians = [
  await measure('a rare word', () => request('GET', `/knowledge/notes?search=${rare}`)),
  await measure('a common word', () => request('GET', `/knowledge/notes?search=${common}`)),
  await measure('all notes', () => request('GET', '/knowledge/notes')),
  await measure('the review queue', () => request('GET', `/knowledge/decks/${deck.id}/review`)),
];
await end(medians.every(median => median <= TIMES_TODAY * today));
