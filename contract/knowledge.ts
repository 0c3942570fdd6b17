import * as z from 'zod';

const text = (most: number, tooLong: string) => z.string('این بخش را پر کنید.').max(most, tooLong);
/** Kept as it was typed, spaces included. */
const filled = (most: number, missing: string, tooLong: string) =>
  text(most, tooLong).refine(typed => typed.trim(), missing);

const subjectName = text(100, 'نام درس خیلی بلند است.').optional();

export const NoteRequest = z.object({
  title: filled(200, 'عنوان یادداشت را بنویسید.', 'عنوان یادداشت بیشتر از ۲۰۰ حرف است.'),
  content: text(50_000, 'متن یادداشت بیشتر از ۵۰ هزار حرف است. آن را در دو یادداشت بنویسید.'),
  /** Parted by commas. Left out, a note loses those that it had. */
  tags: text(500, 'برچسب‌ها بیشتر از ۵۰۰ حرف است.').optional(),
  /** Left out, a note keeps the subject that it had. */
  subjectName,
});
export type NoteRequest = z.infer<typeof NoteRequest>;

export interface KnowledgeNote {
  id: string;
  title: string;
  content: string;
  tags: string | null;
  subjectId: string | null;
  subjectName: string | null;
  createdAt: string;
}

export const NoteQuery = z.object({
  subjectId: z.string().max(100).optional(),
  /** Notes that hold each of these words, in whatever letter forms. */
  search: text(200, 'متن جستجو خیلی بلند است.').optional(),
  /** Only those older than this one: the next page. */
  before: z.uuid().optional(),
});
export type NoteQuery = z.infer<typeof NoteQuery>;

export const DeckRequest = z.object({
  name: filled(100, 'نام دسته را بنویسید.', 'نام دسته بیشتر از ۱۰۰ حرف است.'),
  description: text(500, 'توضیحات دسته بیشتر از ۵۰۰ حرف است.').optional(),
  subjectName,
});
export type DeckRequest = z.infer<typeof DeckRequest>;

export interface FlashDeck {
  id: string;
  name: string;
  description: string | null;
  cardCount: number;
  subjectName: string | null;
}

export const CardRequest = z.object({
  front: filled(2000, 'سوال کارت را بنویسید.', 'سوال کارت بیشتر از ۲۰۰۰ حرف است.'),
  back: filled(2000, 'پاسخ کارت را بنویسید.', 'پاسخ کارت بیشتر از ۲۰۰۰ حرف است.'),
});
export type CardRequest = z.infer<typeof CardRequest>;

export interface FlashCard extends CardRequest {
  id: string;
}

export const ReviewQuery = z.object({ limit: z.coerce.number().int().min(1).max(100).default(20) });

export const CardAnswer = z.object({ correct: z.boolean() });
export type CardAnswer = z.infer<typeof CardAnswer>;

export const MistakeRequest = z.object({
  subject: filled(100, 'نام درس را بنویسید.', 'نام درس بیشتر از ۱۰۰ حرف است.'),
  topic: filled(200, 'موضوع را بنویسید.', 'موضوع بیشتر از ۲۰۰ حرف است.'),
  note: text(2000, 'توضیح اشتباه بیشتر از ۲۰۰۰ حرف است.').optional(),
});
export type MistakeRequest = z.infer<typeof MistakeRequest>;

export interface MistakeEntry {
  id: string;
  subject: string;
  topic: string;
  note: string | null;
  createdAt: string;
}

/** Lists come newest first. What is gone already may be deleted again. */
export interface KnowledgeEndpoints {
  'GET /knowledge/notes': { query: NoteQuery; reply: KnowledgeNote[] };
  'POST /knowledge/notes': { body: NoteRequest; reply: KnowledgeNote };
  'PUT /knowledge/notes/:id': { body: NoteRequest; reply: KnowledgeNote };
  'DELETE /knowledge/notes/:id': { reply: void };
  'GET /knowledge/decks': { reply: FlashDeck[] };
  'POST /knowledge/decks': { body: DeckRequest; reply: FlashDeck };
  'POST /knowledge/decks/:id/cards': { body: CardRequest; reply: FlashCard };
  /** The cards that are due, those that wait longest first. */
  'GET /knowledge/decks/:id/review': { query: z.infer<typeof ReviewQuery>; reply: FlashCard[] };
  'POST /knowledge/decks/:id/cards/:cardId/answer': { body: CardAnswer; reply: void };
  'GET /knowledge/mistakes': { reply: MistakeEntry[] };
  'POST /knowledge/mistakes': { body: MistakeRequest; reply: MistakeEntry };
  'DELETE /knowledge/mistakes/:id': { reply: void };
}
