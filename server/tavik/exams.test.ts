/*
 * Runs the exam routes end to end: each test starts a server, signs up new students and goes
 * through the API as they would. An exam is created first, its questions come back without
 * answers, and only an attempt reveals the right choices, so the tests must submit once before
 * they can know what is correct. Between them the tests pin down how a subject is matched to
 * questions, how attempts are graded and counted, and that resent requests, other students and
 * incomplete answers change nothing.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import type { TavikExam, TavikExamAttempt, TavikExamPage } from '#contract/tavik';
import { startServer } from '../test/server';

/**
 * Noon at +03:30 is 08:30 UTC, so the study sessions below, from 05:00 to 07:30 UTC, lie earlier
 * on the same day.
 */
const now = () => new Date('2026-03-11T12:00+03:30');

test.each([
  'ریاضی',
  'فیزیک',
  'شیمی',
  'مشتق',
  'زیست‌شناسی',
  'عربی',
  'زبان',
  'علوم و فنون ادبی',
  'علوم و فنون',
  'آمار',
  'دینی',
  'ادبیات فارسی',
  'زمین‌شناسی',
])('asks as much as is wished for about %s, and tells the answers after an attempt', async subject => {
  const sara = await (await startServer(undefined, now)).signUp();
  const { data: exam } = await sara.post<TavikExam>('/tavik/exams', { subject, questionCount: 20 });
  // Short names are widened in the title, and any other subject falls through to itself. The
  // shorter "علوم و فنون" must end up as the same subject as the full name in the list above.
  const whole = { زبان: 'زبان انگلیسی', دینی: 'معارف اسلامی', 'علوم و فنون': 'علوم و فنون ادبی' }[subject];
  expect(exam!.title).toBe(`آزمون ${whole ?? subject}`);
  // The set drops duplicates, so 20 proves both that the full count came and that no question came
  // twice.
  expect(new Set(exam!.questions.map(({ text }) => text)).size).toBe(20);
  for (const { choices } of exam!.questions) expect(new Set(choices).size).toBe(4);

  // Builds one answer for each question, in the order of the exam, with the choice picked by
  // place.
  const answer = async (choiceOf: (place: number) => number) => {
    const answers = exam!.questions.map(({ id }, i) => ({ questionId: id, choiceIndex: choiceOf(i) }));
    const body = { answers, durationSeconds: 60 };
    return (await sara.post<TavikExamAttempt>(`/tavik/exams/${exam!.id}/attempts`, body)).data!;
  };
  const { answers } = await answer(() => 0);
  expect(answers.every(({ explanation }) => explanation)).toBe(true);
  // Graded answers keep the order of the questions, so the correct indexes revealed by the first
  // attempt can be sent back by place. That makes the second attempt score 20 of 20.
  expect(await answer(place => answers[place]!.correctIndex)).toMatchObject({
    attemptNumber: 2,
    score: 20,
  });
});

test('makes one exam, attempt and report of a request that is sent again after its answer was lost', async () => {
  const sara = await (await startServer(undefined, now)).signUp();
  const askTwice = async (path: string, body: object) => {
    const key = randomUUID();
    const { data } = await sara.post(path, body, key);
    // Without this, two failed requests would both give no data and pass as equal.
    expect(data).toBeTruthy();
    expect((await sara.post(path, body, key)).data).toEqual(data);
  };
  await askTwice('/tavik/exams', { subject: 'شیمی', questionCount: 5 });
  const { data: exams } = await sara.get<TavikExamPage>('/tavik/exams');
  expect(exams).toMatchObject({ total: 1 });

  // Question ids are places counted from 1, so five questions are "1" to "5".
  const answers = Array.from({ length: 5 }, (_, i) => ({ questionId: String(i + 1), choiceIndex: 0 }));
  await askTwice(`/tavik/exams/${exams!.items[0]!.id}/attempts`, { answers, durationSeconds: 60 });

  await sara.post('/planning/todos', { title: 'مرور', priority: 'High' });
  await askTwice('/tavik/reports', { days: 30, confirmed: false });
  expect((await sara.get<{ items: unknown[] }>('/tavik/reports')).data!.items).toHaveLength(1);
});

test('repeats no question while there are others', async () => {
  const sara = await (await startServer(undefined, now)).signUp();
  const texts = [];
  for (let exams = 0; exams < 3; exams++) {
    const { data } = await sara.post<TavikExam>('/tavik/exams', { subject: 'شیمی', questionCount: 20 });
    texts.push(...data!.questions.map(({ text }) => text));
  }
  // Three exams of 20 give 60 texts, and one repeat would leave 59. This also needs at least 60
  // questions in stock for the subject.
  expect(new Set(texts).size).toBe(60);
});

async function withCards(sara: Awaited<ReturnType<Awaited<ReturnType<typeof startServer>>['signUp']>>) {
  const { data: deck } = await sara.post<{ id: string }>('/knowledge/decks', { name: 'لغت انگلیسی' });
  // "book" and "Book" differ only in case but have different backs, so five cards make just four
  // questions.
  const cards = { book: 'کتاب', pen: 'خودکار', sun: 'خورشید', moon: 'ماه', Book: 'رزرو کردن' };
  for (const [front, back] of Object.entries(cards)) {
    await sara.post(`/knowledge/decks/${deck!.id}/cards`, { front, back });
  }
  return cards;
}

test('asks from the own cards, keeps the answers until an attempt, and counts attempts', async () => {
  const server = await startServer(undefined, now);
  const [sara, omid] = [await server.signUp(), await server.signUp()];
  const cards = await withCards(sara);
  // The spaces around the subject must not matter, and the ten wished for are an upper limit: four
  // come back.
  const wish = { subject: ' لغت ', questionCount: 10 };
  const created = await sara.post<TavikExam>('/tavik/exams', wish);
  const exam = created.data!;
  // Only one of the two cards that ask for "book" is asked, and the other's answer is no wrong choice.
  expect(exam.questions.map(({ text }) => text.toLowerCase()).sort()).toEqual(['book', 'moon', 'pen', 'sun']);
  const book = exam.questions.find(({ text }) => text.toLowerCase() === 'book')!;
  expect(book.choices.filter(choice => [cards.book, cards.Book].includes(choice))).toHaveLength(1);
  // Looks for the field names anywhere in both responses, so an answer leaking at any depth fails.
  expect(JSON.stringify([created, await sara.get(`/tavik/exams/${exam.id}`)])).not.toMatch(/correct|explan/);

  const answersOf = (right: boolean) =>
    exam.questions.map(({ id, text, choices }) => {
      const isRight = (choice: string) => choice === (cards as Record<string, string>)[text];
      // With true this finds the card's own back, with false the first choice that is something
      // else. The lookup is case-sensitive, so "Book" and "book" each get their own back.
      return { questionId: id, choiceIndex: choices.findIndex(choice => isRight(choice) === right) };
    });
  const submit = (answers: object[], who = sara) =>
    who.post<TavikExamAttempt>(`/tavik/exams/${exam.id}/attempts`, { answers, durationSeconds: 9 });
  // Sent at once, the attempts compete for the same exam row, whose lock makes them take numbers
  // in turn. Which gets which number is open, hence the sorting below, but the first result still
  // belongs to the all-right answers.
  const attempts = await Promise.all([
    submit(answersOf(true)),
    submit(answersOf(false)),
    submit(answersOf(false)),
  ]);
  expect(attempts.map(({ data }) => data!.attemptNumber).sort()).toEqual([1, 2, 3]);
  expect(attempts[0].data!.score).toBe(4);
  // The best score stays 4 although the two wrong attempts score 0.
  expect((await sara.get<TavikExamPage>('/tavik/exams?page=1&pageSize=10')).data).toMatchObject({
    items: [{ id: exam.id, questionCount: 4, attemptCount: 3, bestScore: 4 }],
    total: 1,
  });

  const [first, ...rest] = answersOf(true);
  // In turn: one question is missing; the count is right but one question is answered twice and
  // another not at all; every question is answered but there are five answers; and index 4 lies
  // past four choices, numbered 0 to 3.
  for (const answers of [
    rest,
    [...rest, rest[0]!],
    [first!, ...rest, first!],
    [{ ...first, choiceIndex: 4 }, ...rest],
  ]) {
    expect((await submit(answers)).status).toBe(400);
  }
  // These answers are valid, so the refusal comes from ownership alone, and looks the same as for
  // an exam that doesn't exist.
  expect((await submit(answersOf(true), omid)).status).toBe(404);
  expect((await omid.get(`/tavik/exams/${exam.id}`)).status).toBe(404);
  expect((await omid.post('/tavik/exams', wish)).message).toMatch(/چهار فلش‌کارت/);
});

test('without a subject asks about the weakest one that it has questions for', async () => {
  const sara = await (await startServer(undefined, now)).signUp();
  const ask = () => sara.post<TavikExam>('/tavik/exams', { subject: null, questionCount: 5 });
  // Nothing has been studied yet, so there is no weakest subject to choose.
  expect(await ask()).toMatchObject({ status: 400, errorCode: 'Tavik.NoExamMaterial' });
  // Of 20 tests each, physics has 75% right, chemistry 25% and history 5%. History is weakest but
  // has no questions, so chemistry is expected.
  const subjects = [
    {
      subjectName: 'فیزیک',
      correctTests: 15,
      startedAt: '2026-03-11T05:00:00Z',
      endedAt: '2026-03-11T05:30:00Z',
    },
    {
      subjectName: 'شیمی',
      correctTests: 5,
      startedAt: '2026-03-11T06:00:00Z',
      endedAt: '2026-03-11T06:30:00Z',
    },
    {
      subjectName: 'تاریخ',
      correctTests: 1,
      startedAt: '2026-03-11T07:00:00Z',
      endedAt: '2026-03-11T07:30:00Z',
    },
  ];
  const activity = { activityType: 'test', totalTests: 20, durationMinutes: 30, date: '2026-03-11' };
  for (const subject of subjects) await sara.post('/study/activities', { ...activity, ...subject });
  expect((await ask()).data).toMatchObject({ title: 'آزمون شیمی' });
});

// "اهمیت" starts with the letters of "اهم", and "مولوی" with those of "مول"; matching by mere
// containment would ask about the wrong thing.
test.each(['بازاریابی', 'phrasal verbs', 'اهمیت خواب', 'بازی‌سازی', 'مولوی'])(
  'asks nothing about %s, whose letters hold the name of something else',
  async subject => {
    const sara = await (await startServer(undefined, now)).signUp();
    const exam = await sara.post<TavikExam>('/tavik/exams', { subject, questionCount: 5 });
    expect(exam).toMatchObject({ status: 400, errorCode: 'Tavik.NoExamMaterial' });
  },
);

// The pattern /./ accepts any text, so those rows check the title only.
test.each([
  ['مشتق‌ها', 'آزمون مشتق', /مشتق/],
  ['اسیدهای قوی', 'آزمون اسید', /pH|pOH/],
  ['الکتریسیته ساکن', 'آزمون الکتریسیته', /اهم/],
  ['فیزیک دوازدهم', 'آزمون فیزیک', /./],
  ['قانون اهم', 'آزمون قانون اهم', /اهم/],
  ['محیط دایره', 'آزمون ریاضی', /./],
])('knows %s by its ending, and says what it is about', async (subject, title, text) => {
  const sara = await (await startServer(undefined, now)).signUp();
  const { data: exam } = await sara.post<TavikExam>('/tavik/exams', { subject, questionCount: 5 });
  expect(exam!.title).toBe(title);
  for (const question of exam!.questions) expect(question.text).toMatch(text);
});

test.each([
  ['چهارم', 'ریاضی', /لگاریتم|رادیان|مشتق|sin|cos|tan/],
  ['هشتم', 'ریاضی', /لگاریتم|رادیان|مشتق|sin|cos|tan/],
  ['هشتم', 'علوم', /دبستان/],
])('asks a student of the year %s about %s only what is learned there', async (grade, subject, later) => {
  const { signUp, sql } = await startServer();
  const sara = await signUp();
  // The grade is written straight to the student's row, so it must come after signing up and
  // before the exam is asked for.
  await sql`update identity.users set grade = ${grade} where id = ${sara.id}`;
  const { data } = await sara.post<TavikExam>('/tavik/exams', { subject, questionCount: 10 });
  // Checked before the loop, which would pass without looking at anything if the list were empty.
  expect(data!.questions).toHaveLength(10);
  for (const { text } of data!.questions) expect(text).not.toMatch(later);
});
