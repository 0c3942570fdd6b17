import { describe, expect, test } from 'vitest';
import type { FlashCard, FlashDeck, KnowledgeNote, MistakeEntry } from '#contract/knowledge';
import { isFullPage } from '#contract/rules/note-page';
import { startServer } from '../test/server';

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;
const nobody = '00000000-0000-4000-8000-000000000000';

describe('notes', () => {
  test('keeps a note as it was typed, changes it in place, and lets it be deleted twice', async () => {
    const { signUp } = await startServer();
    const sara = await signUp();
    const typed = {
      title: ' حد و پیوستگی ',
      content: 'خط یک\nخط دو  ',
      tags: 'ریاضی، مرور',
      subjectName: 'ریاضی',
    };
    const { data: note } = await sara.post<KnowledgeNote>('/knowledge/notes', typed);
    expect(note).toMatchObject({ ...typed, subjectId: 'mathematics' });

    const { data: changed } = await sara.put(`/knowledge/notes/${note!.id}`, { title: 'حد', content: '' });
    const expected = { ...note, title: 'حد', content: '', tags: null };
    expect(changed).toEqual(expected);
    await sara.post('/knowledge/notes', { title: 'تازه‌تر', content: '' });
    expect((await sara.get('/knowledge/notes')).data).toMatchObject([{ title: 'تازه‌تر' }, expected]);
    expect((await sara.get('/knowledge/notes?subjectId=mathematics')).data).toEqual([expected]);

    for (let i = 0; i < 2; i++) {
      expect(await sara.delete(`/knowledge/notes/${note!.id}`)).toMatchObject({ success: true });
    }
    expect(await sara.put(`/knowledge/notes/${note!.id}`, typed)).toMatchObject({ status: 404 });
    expect((await sara.get('/knowledge/notes')).data).toHaveLength(1);
  });

  test('finds a note by any word, however it is typed', async () => {
    const { signUp } = await startServer();
    const sara = await signUp();
    const content = 'کلید فصل: عليّ گفت همانندسازی دنا می‌شود ۲۰٪ نمره؛ DNA, a&b+c. علم و مسأله';
    await sara.post('/knowledge/notes', { title: 'زیست', content, tags: 'مرور' });
    await sara.post('/knowledge/notes', { title: 'دیگر', content: '۲۰۰' });
    const ways = {
      'Arabic letters for Persian ones': 'كليد',
      'Persian letters for Arabic ones': 'علی',
      'a half-space left out': 'می‌شود'.replace('\u200C', ''),
      'a space for the half-space': 'می شود',
      'words in another order': 'دنا کلید',
      'a part of a word': 'همانند',
      'a word of the title and one of the tags': 'زیست مرور',
      'Arabic digits': '٢٠٪',
      'vowel signs': 'عِلم',
      'a letter without its hamza': 'مساله',
      'capital letters': 'dna',
      'signs that addresses know': 'A&B+C',
    };
    for (const [way, typed] of Object.entries(ways)) {
      const { data } = await sara.get(`/knowledge/notes?search=${encodeURIComponent(typed)}`);
      expect(data, way).toMatchObject([{ title: 'زیست' }]);
    }
    expect((await sara.get('/knowledge/notes?search=%20%20')).data).toHaveLength(2);
    expect((await sara.get('/knowledge/notes?search=%25')).data).toEqual([]);
  });

  test('a search that takes too long ends, and says what to do', async () => {
    const { signUp, sql } = await startServer();
    const sara = await signUp();
    await sql.begin(async tx => {
      await tx`lock table knowledge.notes`;
      expect(await sara.get('/knowledge/notes?search=دنا')).toMatchObject({
        errorCode: 'Knowledge.SearchTooSlow',
        message: expect.stringContaining('کلمه‌های کمتر') as string,
      });
    });
    expect(await sara.get('/knowledge/notes?search=دنا')).toMatchObject({ success: true });
  });

  test('gives long lists in pages', async () => {
    const { signUp, sql } = await startServer();
    const sara = await signUp();
    await sql`
      insert into knowledge.notes (user_id, title, content, search_text, created_at, updated_at)
      select ${sara.id}, n, '', '', now(), now() from generate_series(1, 150) n`;
    const { data: newest } = await sara.get<KnowledgeNote[]>('/knowledge/notes');
    const { data: older } = await sara.get<KnowledgeNote[]>(`/knowledge/notes?before=${newest!.at(-1)!.id}`);
    const titles = [...newest!, ...older!].map(({ title }) => Number(title));
    expect(titles).toEqual(Array.from({ length: 150 }, (_, i) => 150 - i));
  });

  test('gives fewer at once when they are long, and none is left out', async () => {
    const { signUp, sql } = await startServer();
    const sara = await signUp();
    await sql`
      insert into knowledge.notes (user_id, title, content, search_text, created_at, updated_at)
      select ${sara.id}, n, repeat('ن', 50000), '', now(), now() from generate_series(1, 25) n`;
    const pages = [(await sara.get<KnowledgeNote[]>('/knowledge/notes')).data!];
    while (isFullPage(pages.at(-1)!)) {
      const path = `/knowledge/notes?before=${pages.at(-1)!.at(-1)!.id}`;
      pages.push((await sara.get<KnowledgeNote[]>(path)).data!);
    }
    expect(pages.map(notes => notes.length)).toEqual([10, 10, 5]);
    expect(new Set(pages.flat().map(({ id }) => id)).size).toBe(25);
  });
});

describe('cards', () => {
  test('brings cards back ever more rarely, and a forgotten one within minutes', async () => {
    let now = new Date('2026-03-10T08:00Z');
    const { signUp, sql } = await startServer(undefined, () => now);
    const sara = await signUp();
    const { data: deck } = await sara.post<FlashDeck>('/knowledge/decks', { name: 'لغت' });
    expect(deck).toMatchObject({ name: 'لغت', description: null, cardCount: 0 });
    const path = `/knowledge/decks/${deck!.id}`;
    await sara.post(`${path}/cards`, { front: 'known', back: 'دانسته' });
    await sara.post(`${path}/cards`, { front: 'forgotten', back: 'فراموش‌شده' });
    expect((await sara.get('/knowledge/decks')).data).toMatchObject([{ cardCount: 2 }]);

    // Answers whatever is due for sixty days, the second card once wrongly.
    const seen: Record<string, number[]> = { known: [], forgotten: [] };
    const end = now.getTime() + 60 * DAY_MS;
    while (now.getTime() < end) {
      for (const { id, front } of (await sara.get<FlashCard[]>(`${path}/review`)).data!) {
        seen[front]!.push(now.getTime());
        const correct = front === 'known' || seen[front]!.length !== 3;
        await sara.post(`${path}/cards/${id}/answer`, { correct });
      }
      [{ due: now }] = await sql<[{ due: Date }]>`select min(due) as due from knowledge.cards`;
    }

    const gaps = (times: number[]) => times.slice(1).map((time, i) => time - times[i]!);
    const known = gaps(seen['known']!);
    expect(known.length).toBeGreaterThan(2);
    expect(known).toEqual([...new Set(known)].sort((one, other) => one - other));
    expect(gaps(seen['forgotten']!)[2]).toBeLessThanOrEqual(15 * MINUTE_MS);
    expect(await sql`select correct from knowledge.answers`).toHaveLength(
      seen['known']!.length + seen['forgotten']!.length,
    );
  });

  test('shows the cards that wait longest first, at most so many', async () => {
    let now = new Date('2026-03-10T08:00Z');
    const { signUp } = await startServer(undefined, () => now);
    const sara = await signUp();
    const { data: deck } = await sara.post<FlashDeck>('/knowledge/decks', { name: 'لغت' });
    const path = `/knowledge/decks/${deck!.id}`;
    for (const front of ['یک', 'دو', 'سه']) {
      await sara.post(`${path}/cards`, { front, back: '-' });
      now = new Date(now.getTime() + 1000);
    }
    const [first] = (await sara.get<FlashCard[]>(`${path}/review?limit=1`)).data!;
    expect(first).toMatchObject({ front: 'یک', back: '-' });
    await sara.post(`${path}/cards/${first!.id}/answer`, { correct: false });
    expect((await sara.get(`${path}/review`)).data).toMatchObject([{ front: 'دو' }, { front: 'سه' }]);
    now = new Date(now.getTime() + 5 * MINUTE_MS);
    expect((await sara.get(`${path}/review`)).data).toMatchObject([{ front: 'دو' }, { front: 'سه' }, first]);
  });
});

test('keeps mistakes, the newest first', async () => {
  const { signUp } = await startServer();
  const sara = await signUp();
  const first = { subject: 'ریاضی', topic: 'مشتق', note: 'علامت منفی' };
  const { data } = await sara.post<MistakeEntry>('/knowledge/mistakes', first);
  expect(data).toMatchObject(first);
  await sara.post('/knowledge/mistakes', { subject: 'فیزیک', topic: 'کار' });
  expect((await sara.get('/knowledge/mistakes')).data).toMatchObject([{ topic: 'کار', note: null }, first]);
  await sara.delete(`/knowledge/mistakes/${data!.id}`);
  expect((await sara.get('/knowledge/mistakes')).data).toMatchObject([{ topic: 'کار' }]);
});

test('keeps what is written out of the reach of others', async () => {
  const { signUp } = await startServer();
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];
  const { data: note } = await sara.post<KnowledgeNote>('/knowledge/notes', { title: 'راز', content: '' });
  const { data: mistake } = await sara.post<MistakeEntry>('/knowledge/mistakes', {
    subject: '-',
    topic: '-',
  });
  const { data: deck } = await sara.post<FlashDeck>('/knowledge/decks', { name: 'لغت' });
  const path = `/knowledge/decks/${deck!.id}`;
  const { data: card } = await sara.post<FlashCard>(`${path}/cards`, { front: '-', back: '-' });

  for (const list of ['notes', 'decks', 'mistakes']) {
    expect((await omid.get(`/knowledge/${list}`)).data).toEqual([]);
  }
  await omid.delete(`/knowledge/notes/${note!.id}`);
  await omid.delete(`/knowledge/mistakes/${mistake!.id}`);
  for (const reply of [
    await omid.put(`/knowledge/notes/${note!.id}`, { title: 'من', content: '' }),
    await omid.get(`${path}/review`),
    await omid.post(`${path}/cards`, { front: '-', back: '-' }),
    await omid.post(`${path}/cards/${card!.id}/answer`, { correct: true }),
    await sara.post(`${path}/cards/${nobody}/answer`, { correct: true }),
  ]) {
    expect(reply).toMatchObject({ status: 404, success: false });
  }
  expect((await sara.get('/knowledge/notes')).data).toMatchObject([{ title: 'راز' }]);
  expect((await sara.get('/knowledge/mistakes')).data).toHaveLength(1);
  expect((await sara.get(`${path}/review`)).data).toEqual([card]);
});

test.each([
  ['notes', { title: ' ', content: '' }, 'title'],
  ['notes', { title: 'ن', content: 'ن'.repeat(50_001) }, 'content'],
  ['notes', { title: 'ن', content: '', tags: 'ن'.repeat(501) }, 'tags'],
  ['decks', { name: '' }, 'name'],
  ['mistakes', { subject: 'ریاضی', topic: ' ' }, 'topic'],
])('names what is wrong in %s', async (list, body, field) => {
  const { signUp } = await startServer();
  const sara = await signUp();
  expect(await sara.post(`/knowledge/${list}`, body)).toMatchObject({ status: 400, errors: [{ field }] });
});
