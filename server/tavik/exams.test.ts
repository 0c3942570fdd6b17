import { expect, test } from 'vitest';
import type { TavikExam, TavikExamAttempt, TavikExamPage, TavikQuestion } from '#contract/tavik';
import { toLatinDigits } from '#contract/rules/digits';
import { startServer } from '../test/server';
import { formulaSheet } from '#contract/rules/formula-sheet';

const now = () => new Date('2026-03-11T12:00+03:30');

const plain = (text: string) =>
  toLatinDigits(text)
    .replace(/[\u2066\u2069]/g, '')
    .replaceAll('\u00a0', ' ');

/** The slope of a function at a point, without any rule for derivatives. */
const slope = (f: (x: number) => number, x: number) => (f(x + 1e-4) - f(x - 1e-4)) / 2e-4;
const triangular = (first: number, step: number, count: number) =>
  Array.from({ length: count }, (_, i) => first + i * step).reduce((sum, term) => sum + term, 0);
const atoms: Record<string, number> = { H: 1, C: 12, O: 16 };
const sub = '₀₁₂₃₄₅₆₇₈₉';
const molarMass = (symbol: string) =>
  [...symbol.matchAll(/([HCO])([₀-₉]*)/g)].reduce((sum, [, atom, count]) => {
    const digits = [...count!].map(digit => sub.indexOf(digit)).join('');
    return sum + atoms[atom!]! * Number(digits || 1);
  }, 0);
const power = (text: string) => Number([...text].map(digit => '⁰¹²³⁴⁵⁶⁷⁸⁹'.indexOf(digit)).join(''));

/** How each kind of problem is worked out, from the numbers in its text. */
const solutions: [RegExp, (...numbers: number[]) => number][] = [
  [/f\(x\) = (\d+)x² \+ (\d+)x \+ (\d+).*x = (\d+)/, (a, b, c, x) => slope(t => a * t * t + b * t + c, x)],
  [/f\(x\) = \((\d+)x \+ (\d+)\)².*x = (\d+)/, (a, b, x) => slope(t => (a * t + b) ** 2, x)],
  [/x² − (\d+)x \+ (\d+) = 0/, (sum, product) => (sum + Math.sqrt(sum * sum - 4 * product)) / 2],
  [/زاویه‌ی قائمه (\d+) و (\d+)/, (a, b) => Math.hypot(a, b)],
  [
    /جمله‌ی اول (\d+) و قدرنسبت (\d+) است. مجموع (\d+)/,
    (first, step, count) => triangular(first, step, count),
  ],
  [/لگاریتم (\d+) در پایه‌ی (\d+)/, (value, base) => Math.log(value) / Math.log(base)],
  [/نیروی خالص (\d+) .* جرم (\d+)/, (force, mass) => force / mass],
  [/انرژی جنبشی .* جرم (\d+) .* تندی (\d+)/, (mass, speed) => (mass * speed ** 2) / 2],
  [/جرم (\d+) کیلوگرم در ارتفاع (\d+)/, (mass, height) => mass * 10 * height],
  [/مقاومتی (\d+) اهمی به ولتاژ (\d+)/, (resistance, voltage) => voltage / resistance],
  [/مقاومتی (\d+) اهمی جریان (\d+)/, (resistance, current) => resistance * current ** 2],
  [/(\d+) متر را در (\d+) ثانیه/, (distance, time) => distance / time],
  [/^(\d+) گرم .*\(جرم مولی: (\d+)/, (grams, mass) => grams / mass],
  [/جرم (\d+) مول .*\(جرم مولی: (\d+)/, (moles, mass) => moles * mass],
  [/در (\d+) لیتر محلول، (\d+) مول/, (litres, moles) => moles / litres],
  [/درجه (\d+) است. pOH/, acidity => 14 - acidity],
];

function workOut({ text, choices }: TavikQuestion): number {
  const asked = plain(text);
  const found = choices.map(plain);
  const formula = formulaSheet.find(({ name }) => asked.includes(`«${name}»`));
  if (formula) return found.indexOf(formula.formula);
  const cubic = /مشتق تابع f\(x\) = (\d+)x³ \+ (\d+)x/.exec(asked)?.map(Number);
  if (cubic) {
    const [, a, b] = cubic;
    // The choices are sums of terms such as 6x² and 5.
    const valueAt = (choice: string, x: number) =>
      choice.split(' + ').reduce((sum, term) => {
        const [, factor, variable, exponent] = /^(\d+)(x?)([²³]?)$/.exec(term)!;
        return sum + Number(factor) * (variable ? x ** (exponent === '³' ? 3 : exponent ? 2 : 1) : 1);
      }, 0);
    return found.findIndex(choice =>
      [1, 2, 3].every(x => Math.abs(valueAt(choice, x) - slope(t => a! * t ** 3 + b! * t, x)) < 0.01),
    );
  }
  const symbol = /جرم مولی .* \(([HCO₀-₉]+)\)/.exec(asked);
  const acid = /10⁻([⁰-⁹¹²³]+) مول/.exec(asked);
  const [pattern, solve] = solutions.find(([each]) => each.test(asked)) ?? [];
  const answer = symbol
    ? molarMass(symbol[1]!)
    : acid
      ? power(acid[1]!)
      : solve!(...pattern!.exec(asked)!.slice(1).map(Number));
  return found.findIndex(choice => Math.abs(Number(choice) - answer) < 0.01);
}

test.each(['ریاضی', 'فیزیک', 'شیمی', 'مشتق', 'زیست‌شناسی'])(
  'asks and grades rightly in %s',
  async subject => {
    const sara = await (await startServer(undefined, now)).signUp();
    const { data: exam } = await sara.post<TavikExam>('/tavik/exams', { subject, questionCount: 20 });
    expect(exam!.title).toBe(`آزمون ${subject}`);
    expect(exam!.questions.length).toBe(subject === 'زیست‌شناسی' ? 2 : 20);
    expect(new Set(exam!.questions.map(({ text }) => text)).size).toBe(exam!.questions.length);
    for (const { choices } of exam!.questions) expect(new Set(choices).size).toBe(4);

    const answers = exam!.questions.map(question => ({
      questionId: question.id,
      choiceIndex: workOut(question),
    }));
    const { data: attempt } = await sara.post<TavikExamAttempt>(`/tavik/exams/${exam!.id}/attempts`, {
      answers,
      durationSeconds: 60,
    });
    const texts = new Map(exam!.questions.map(({ id, text }) => [id, text]));
    const wrong = attempt!.answers.filter(({ isCorrect }) => !isCorrect);
    expect(wrong.map(({ questionId }) => texts.get(questionId))).toEqual([]);
    expect(attempt).toMatchObject({ attemptNumber: 1, score: answers.length, total: answers.length });
  },
);

test('repeats no question while there are others', async () => {
  const sara = await (await startServer(undefined, now)).signUp();
  const texts = [];
  for (let exams = 0; exams < 3; exams++) {
    const { data } = await sara.post<TavikExam>('/tavik/exams', { subject: 'شیمی', questionCount: 20 });
    texts.push(...data!.questions.map(({ text }) => text));
  }
  expect(new Set(texts).size).toBe(60);
});

async function withCards(sara: Awaited<ReturnType<Awaited<ReturnType<typeof startServer>>['signUp']>>) {
  const { data: deck } = await sara.post<{ id: string }>('/knowledge/decks', { name: 'لغت انگلیسی' });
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
  const wish = { subject: ' لغت ', questionCount: 10 };
  const created = await sara.post<TavikExam>('/tavik/exams', wish);
  const exam = created.data!;
  // Only one of the two cards that ask for "book" is asked, and the other's answer is no wrong choice.
  expect(exam.questions.map(({ text }) => text.toLowerCase()).sort()).toEqual(['book', 'moon', 'pen', 'sun']);
  const book = exam.questions.find(({ text }) => text.toLowerCase() === 'book')!;
  expect(book.choices.filter(choice => [cards.book, cards.Book].includes(choice))).toHaveLength(1);
  expect(JSON.stringify([created, await sara.get(`/tavik/exams/${exam.id}`)])).not.toMatch(/correct|explan/);

  const answersOf = (right: boolean) =>
    exam.questions.map(({ id, text, choices }) => {
      const isRight = (choice: string) => choice === (cards as Record<string, string>)[text];
      return { questionId: id, choiceIndex: choices.findIndex(choice => isRight(choice) === right) };
    });
  const submit = (answers: object[], who = sara) =>
    who.post<TavikExamAttempt>(`/tavik/exams/${exam.id}/attempts`, { answers, durationSeconds: 9 });
  const attempts = await Promise.all([
    submit(answersOf(true)),
    submit(answersOf(false)),
    submit(answersOf(false)),
  ]);
  expect(attempts.map(({ data }) => data!.attemptNumber).sort()).toEqual([1, 2, 3]);
  expect(attempts[0].data!.score).toBe(4);
  expect((await sara.get<TavikExamPage>('/tavik/exams?page=1&pageSize=10')).data).toMatchObject({
    items: [{ id: exam.id, questionCount: 4, attemptCount: 3, bestScore: 4 }],
    total: 1,
  });

  const [first, ...rest] = answersOf(true);
  for (const answers of [
    rest,
    [...rest, rest[0]!],
    [first!, ...rest, first!],
    [{ ...first, choiceIndex: 4 }, ...rest],
  ]) {
    expect((await submit(answers)).status).toBe(400);
  }
  expect((await submit(answersOf(true), omid)).status).toBe(404);
  expect((await omid.get(`/tavik/exams/${exam.id}`)).status).toBe(404);
  expect((await omid.post('/tavik/exams', wish)).message).toMatch(/چهار فلش‌کارت/);
});

test('without a subject asks about the weakest one that it has questions for', async () => {
  const sara = await (await startServer(undefined, now)).signUp();
  const ask = () => sara.post<TavikExam>('/tavik/exams', { subject: null, questionCount: 5 });
  expect(await ask()).toMatchObject({ status: 400, errorCode: 'Tavik.NoExamMaterial' });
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

test.each(['بازاریابی', 'phrasal verbs', 'اهمیت خواب', 'بازی‌سازی', 'مولوی'])(
  'asks nothing about %s, whose letters hold the name of something else',
  async subject => {
    const sara = await (await startServer(undefined, now)).signUp();
    const exam = await sara.post<TavikExam>('/tavik/exams', { subject, questionCount: 5 });
    expect(exam).toMatchObject({ status: 400, errorCode: 'Tavik.NoExamMaterial' });
  },
);

test.each([
  ['مشتق‌ها', 'آزمون مشتق', /مشتق/],
  ['اسیدهای قوی', 'آزمون اسید', /pH|pOH/],
  ['الکتریسیته ساکن', 'آزمون الکتریسیته', /اهم/],
  ['فیزیک دوازدهم', 'آزمون فیزیک', /./],
])('knows %s by its ending, and says what it is about', async (subject, title, text) => {
  const sara = await (await startServer(undefined, now)).signUp();
  const { data: exam } = await sara.post<TavikExam>('/tavik/exams', { subject, questionCount: 5 });
  expect(exam!.title).toBe(title);
  for (const question of exam!.questions) expect(question.text).toMatch(text);
});
