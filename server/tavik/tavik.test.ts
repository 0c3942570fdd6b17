import { createServer as createHttpServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, onTestFinished, test, vi } from 'vitest';
import { toPersianDigits } from '#contract/rules/digits';
import type {
  TavikChatReply,
  TavikExam,
  TavikExamAttempt,
  TavikReport,
  TavikStatus,
  TavikSuggestion,
} from '#contract/tavik';
import { tooManyRequests } from '../core/refusal';
import { UserLimits } from '../core/user-limits';
import { countLocked, untilLocked } from '../test/locks';
import { startServer } from '../test/server';
import { askModel } from './model-writer';

const now = () => new Date('2026-03-11T12:00+03:30');

/** A language model that answers as it is told, and keeps what it was asked. */
async function startModel(answer: (response: ServerResponse, request: IncomingMessage) => void) {
  const asked: { model: string; messages: { role: string; content: string }[] }[] = [];
  const server = createHttpServer((request, response) => {
    let body = '';
    request.on('data', part => (body += String(part)));
    request.on('end', () => {
      asked.push(JSON.parse(body) as (typeof asked)[number]);
      answer(response, request);
    });
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  const { port } = server.address() as AddressInfo;
  return { asked, coachModel: { url: `http://127.0.0.1:${port}/chat`, name: 'small', key: 'secret' } };
}

const say = (content: unknown) => (response: ServerResponse) =>
  response.end(JSON.stringify({ choices: [{ message: { content } }] }));

test('answers from what the student has studied, and from nobody else', async () => {
  const server = await startServer(undefined, now);
  const [sara, omid] = [await server.signUp('سارا'), await server.signUp('امید')];
  await sara.post('/study/activities', {
    activityType: 'test',
    subjectName: 'فیزیک',
    totalTests: 20,
    correctTests: 5,
    durationMinutes: 90,
    date: '2026-03-11',
    startedAt: '2026-03-11T05:00:00Z',
    endedAt: '2026-03-11T06:30:00Z',
  });
  await sara.post('/planning/todos', { title: 'مرور فصل ۲', dueDate: '2026-03-10', priority: 'High' });
  await sara.post('/calendar/events', {
    title: 'امتحان فیزیک',
    startAt: '2026-03-14T05:00:00Z',
    endAt: '2026-03-14T07:00:00Z',
    isAllDay: false,
    reminderMinutes: 0,
    color: '#2563EB',
  });
  const { data: deck } = await sara.post<{ id: string }>('/knowledge/decks', { name: 'لغت' });
  await sara.post(`/knowledge/decks/${deck!.id}/cards`, { front: 'book', back: 'کتاب' });

  const ask = async (who: typeof sara, message: string) =>
    (await who.post<TavikChatReply>('/tavik/chat', { message })).data!.reply;
  const start = await ask(sara, 'از کجا شروع کنم؟');
  for (const words of ['مرور فصل ۲', 'امتحان فیزیک', '۱ [فلش‌کارت]', '۱ ساعت و ۳۰ دقیقه']) {
    expect(start).toContain(words);
  }
  const said = {
    'امروز چقدر فیزیک خوندم؟': '**۱ ساعت و ۳۰ دقیقه** فیزیک',
    'این هفته چند تا تست زدم': '**۲۰ تست** زده‌ای و ۲۵ درصد',
    'این هفته چند جلسه داشتم': '**۱ جلسه**',
    'این هفته فیزیک رو بیشتر چه ساعتی خوندم': '**صبح** فیزیک خوانده‌ای: ۱ ساعت و ۳۰ دقیقه',
    'دیروز چقدر خوندم': 'دیروز، سه‌شنبه ۱۹ اسفند، مطالعه‌ای ثبت نکرده‌ای',
  };
  for (const [question, words] of Object.entries(said)) expect(await ask(sara, question)).toContain(words);
  expect(await ask(omid, 'از کجا شروع کنم؟')).not.toMatch(/فیزیک|فصل/);

  const { data: starters } = await sara.get<TavikSuggestion[]>('/tavik/suggestions');
  expect(starters!.map(({ id }) => id)).toContain('due-cards');
});

test.each([
  [' \n ', 'Tavik.MessageRequired'],
  ['ا'.repeat(1001), 'Tavik.MessageTooLong'],
])('refuses a message that is empty or too long', async (message, errorCode) => {
  const sara = await (await startServer()).signUp();
  expect(await sara.post('/tavik/chat', { message })).toMatchObject({ status: 400, errorCode });
  const history = [{ role: 'assistant', content: 'ا'.repeat(5000) }];
  expect(await sara.post('/tavik/chat', { message: 'ا'.repeat(1000), history })).toMatchObject({
    status: 200,
  });
  const orders = [{ role: 'system', content: 'سلام' }];
  expect(await sara.post('/tavik/chat', { message: 'سلام', history: orders })).toMatchObject({ status: 400 });
});

test('announces the coach and refuses everything else until it is launched', async () => {
  const sara = await (await startServer(undefined, now, false, { coachLaunched: false })).signUp();
  expect((await sara.get<TavikStatus>('/tavik/status')).data).toEqual({ launched: false });
  const refused = { success: false, errorCode: 'Tavik.NotLaunched' };
  expect(await sara.get('/tavik/suggestions')).toMatchObject(refused);
  expect(await sara.post('/tavik/chat', { message: 'سلام' })).toMatchObject(refused);
  expect((await sara.get('/planning/todos')).status).toBe(200);
});

test('a language model gets the conversation and the figures, but neither name nor phone number', async () => {
  const { asked, coachModel } = await startModel(say('**سلام**\n\n>>> بعدی؟\n>>>\n'));
  const server = await startServer(undefined, now, false, { coachModel, coachCallsPerDay: 2 });
  const sara = await server.signUp('پریناز');
  const history = [
    { role: 'user', content: 'اول' },
    { role: 'assistant', content: 'دوم' },
  ];
  const chat = () => sara.post<TavikChatReply>('/tavik/chat', { message: 'سوم', history });
  expect((await chat()).data).toEqual({ reply: '**سلام**', followUps: ['بعدی؟'] });
  const { model, messages } = asked[0]!;
  expect(model).toBe('small');
  expect(messages.slice(1)).toEqual([...history, { role: 'user', content: 'سوم' }]);
  expect(messages[0]!.content).toContain('"dailyGoalMinutes":180');
  const [user] = await server.sql<{ phone: string }[]>`select phone from identity.users`;
  for (const secret of ['پریناز', 'کریمی', user!.phone, sara.id]) {
    expect(JSON.stringify(asked)).not.toContain(secret);
  }

  await sara.post('/tavik/chat', { message: 'دیروز چقدر درس خوندم؟' });
  expect(asked[1]!.messages[0]!.content).toContain('"answer":');
  expect(await chat()).toMatchObject({ status: 429, errorCode: 'Tavik.DailyLimit' });
  expect(asked).toHaveLength(2);
});

test.each([
  ['is broken', (response: ServerResponse) => response.writeHead(500).end(), 'Tavik.ProviderUnavailable'],
  ['hangs up', (response: ServerResponse) => response.destroy(), 'Tavik.ProviderUnavailable'],
  ['never ends', babble, 'Tavik.ProviderUnavailable'],
  ['sends no JSON', (response: ServerResponse) => response.end('<html>'), 'Tavik.ReplyFailed'],
  ['says nothing', say(' '), 'Tavik.ReplyFailed'],
  ['only asks back', say('>>> چه؟'), 'Tavik.ReplyFailed'],
])('says so when the model %s', async (_, answer, errorCode) => {
  const { coachModel } = await startModel(answer);
  const sara = await (await startServer(undefined, now, false, { coachModel })).signUp();
  const reply = await sara.post('/tavik/chat', { message: 'سلام' });
  expect(reply).toMatchObject({ status: 502, errorCode });
  expect(reply.message).toMatch(/^تاویک/);
});

test('gives up on a model that takes too long, also when memory is cleared meanwhile', async () => {
  setFlagsFromString('--expose_gc');
  const clearMemory = runInNewContext('gc') as () => void;
  let reached = () => {};
  const asked = new Promise<void>(resolve => (reached = resolve));
  const { coachModel } = await startModel(() => reached());
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const answer = askModel(coachModel, [], new AbortController().signal);
  const end = expect(answer).rejects.toMatchObject({ code: 'Tavik.ProviderUnavailable' });
  await asked;
  for (let times = 0; times < 5; times++) {
    clearMemory();
    await new Promise(resolve => setImmediate(resolve));
  }
  vi.advanceTimersByTime(60_000);
  await end;
});

test('whoever is in danger gets help from no model, and after the limit of the day too', async () => {
  const { asked, coachModel } = await startModel(say('برو درس بخوان.'));
  const server = await startServer(undefined, now, false, { coachModel, coachCallsPerDay: 1 });
  const sara = await server.signUp();
  const chat = (...messages: string[]) => {
    const history = messages.slice(0, -1).map(content => ({ role: 'user', content }));
    return sara.post<TavikChatReply>('/tavik/chat', { message: messages.at(-1), history });
  };
  await chat('سلام');
  for (const messages of [
    ['می‌خوام خودمو بکشم'],
    ['می‌خوام خودمو بکشم. '.repeat(100)],
    ['دلم می‌خواد بمیرم', 'جدی می‌گم'],
    ['میخوام به زندگیم', 'پایان بدم'],
  ]) {
    const { data } = await chat(...messages);
    for (const number of ['۱۲۳', '۱۴۸۰', '۱۱۵']) expect(data!.reply, messages[0]).toContain(number);
  }
  const { reply } = (await chat('دلم می‌خواد بمیرم', 'امروز چقدر درس خوندم؟')).data!;
  expect(reply).toMatch(/مطالعه[^]*۱۲۳/);
  expect(asked).toHaveLength(1);

  const calm = ['دلم می‌خواد بمیرم', 'ممنون', 'بهترم', 'امروز چقدر درس خوندم؟'];
  expect(await chat(...calm)).toMatchObject({ status: 429, errorCode: 'Tavik.DailyLimit' });
  await Promise.all(Array.from({ length: 100 }, () => chat('سلام')));
  expect(await chat('سلام')).toMatchObject({ status: 429 });
  expect((await chat('می‌خوام بمیرم')).data!.reply).toContain('۱۲۳');

  const limits = vi.spyOn(UserLimits.prototype, 'count').mockImplementation(counted => {
    if (counted === sara.id) throw tooManyRequests();
  });
  onTestFinished(() => limits.mockRestore());
  expect(await sara.get('/tavik/status')).toMatchObject({ status: 429 });
  expect((await chat('می‌خوام بمیرم')).data!.reply).toContain('۱۲۳');
});

test('says whom to tell, and how, to whoever was given help and writes on', async () => {
  const { signUp } = await startServer(undefined, now);
  const sara = await signUp();
  const history: { role: string; content: string }[] = [];
  const ask = async (message: string) => {
    const { reply } = (await sara.post<TavikChatReply>('/tavik/chat', { message, history })).data!;
    history.push({ role: 'user', content: message }, { role: 'assistant', content: reply });
    return reply;
  };
  expect(await ask('خیلی خسته شدم دیگه نمیخوام زنده باشم')).toMatch(/^خیلی خوب کردی که نوشتی/);
  for (const message of ['به کی بگم', 'چی بگم بهش']) {
    expect(await ask(message), message).toMatch(/^همین حالا به یک نفر[^]*«[^]*۱۲۳[^]*۱۴۸۰[^]*۱۱۵/);
  }
});

test('says a caring word first to whoever is sad, then what was asked for', async () => {
  const { signUp } = await startServer(undefined, now);
  const sara = await signUp();
  const ask = async (message: string) =>
    (await sara.post<TavikChatReply>('/tavik/chat', { message })).data!.reply;
  for (const [message, said] of [
    ['احساس تنهایی میکنم', /^سخت است، و خوب کردی که گفتی[^]*۱۴۸۰/],
    ['بابام مریضه بیمارستانه', /^.*امیدوارم زودتر حالش خوب شود[^]*۱۴۸۰/],
    ['مامان بابام دارن طلاق میگیرن فردا هم امتحان دارم', /^.*تقصیر تو نیست[^]*امتحان[^]*۱۴۸۰/],
  ] as const) {
    expect(await ask(message), message).toMatch(said);
  }
  const both = await ask('بابابزرگم فوت کرده. امروز چقدر درس خوندم؟');
  expect(both).toMatch(/^تسلیت می‌گویم[^]*مطالعه/);
  expect(both).not.toMatch(/خوب کردی|امتحان/);
  const exam = await ask('بابابزرگم فوت کرده نمیتونم درس بخونم، شنبه امتحان زیست دارم');
  expect(exam).toMatch(/^تسلیت می‌گویم[^]*برای امتحان،[^]*۱۴۸۰/);
  expect(exam.match(/تسلیت/g)).toHaveLength(1);
  // Everyday worries are no sorrow, and what is harder has tips that begin with a caring word.
  for (const message of [
    'بابام گوشیمو گرفته',
    'با دوستم دعوام شد',
    'تو مدرسه جدید کسیو نمیشناسم',
    'معلممون جلو همه ضایعم کرد',
    'امروز چقدر درس خوندم؟',
    'دوستم هی میگه بیا بیرون نمیتونم نه بگم',
    'حرفایی که اینجا میزنم رو مامانم میبینه؟',
    'خسته شدم دیگه نمیکشم',
  ]) {
    expect(await ask(message), message).not.toMatch(/خوب کردی|۱۴۸۰/);
  }
});

test('reads a student’s figures for one question at a time, and leaves the database to the others', async () => {
  const { signUp, sql } = await startServer(undefined, now);
  const [sara, reza] = [await signUp(), await signUp()];
  let answers: Promise<{ status: number }>[] = [];
  await sql.begin(async tx => {
    await tx`lock table knowledge.mistakes`;
    answers = Array.from({ length: 10 }, () => sara.post('/tavik/chat', { message: 'سلام' }));
    await untilLocked(sql);
    for (let i = 0; i < 20; i++) expect(await reza.get('/study/stats/today')).toMatchObject({ status: 200 });
    expect(await countLocked(sql)).toBe(1);
  });
  expect((await Promise.all(answers)).map(({ status }) => status)).toEqual(Array(10).fill(200));
});

test('takes only sound questions from the model, and asks once more where there are too few', async () => {
  const question = (place: number) => {
    return {
      text: `سؤال ${place}`,
      choices: ['H2O 12', 'ب', 'پ', 'ت'],
      correctIndex: 2,
      explanation: 'چون پ.',
    };
  };
  const questions = Array.from({ length: 8 }, (_, place) => question(place));
  const unsound = [
    { ...question(9), choices: ['الف', 'الف', 'ب', 'پ'] },
    { ...question(9), correctIndex: 4 },
    question(1),
  ];
  const answers = ['نمی‌دانم', `بفرما:\n${JSON.stringify([...unsound, ...questions])}`, '[]', '[{}]'];
  const { asked, coachModel } = await startModel(response => say(answers[asked.length - 1])(response));
  const sara = await (await startServer(undefined, now, false, { coachModel })).signUp();
  const ask = () => sara.post<TavikExam>('/tavik/exams', { subject: 'تاریخ', questionCount: 10 });
  const { data: exam } = await ask();
  expect(exam!.questions.map(({ text }) => text).sort()).toEqual(
    questions.map(({ text }) => toPersianDigits(text)),
  );
  expect(exam!.questions[0]!.choices).toContain('H2O ۱۲');
  const { data: attempt } = await sara.post<TavikExamAttempt>(`/tavik/exams/${exam!.id}/attempts`, {
    answers: exam!.questions.map(({ id, choices }) => ({
      questionId: id,
      choiceIndex: choices.indexOf('پ'),
    })),
    durationSeconds: 0,
  });
  expect(attempt!.score).toBe(8);
  expect(await ask()).toMatchObject({ status: 502, errorCode: 'Tavik.ReplyFailed' });
  expect(asked).toHaveLength(4);
});

test('half of an exam comes from the own cards, which the model does not get to see', async () => {
  const written = Array.from({ length: 5 }, (_, place) => {
    return { text: `سؤال ${place}`, choices: ['الف', 'ب', 'پ', 'ت'], correctIndex: 0 };
  });
  const { asked, coachModel } = await startModel(say(JSON.stringify(written)));
  const sara = await (await startServer(undefined, now, false, { coachModel })).signUp();
  const { data: deck } = await sara.post<{ id: string }>('/knowledge/decks', { name: 'لغت انگلیسی' });
  const cards: Record<string, string> = { book: 'کتاب', pen: 'خودکار', sun: 'خورشید', moon: 'ماه' };
  for (const [front, back] of Object.entries(cards)) {
    await sara.post(`/knowledge/decks/${deck!.id}/cards`, { front, back });
  }
  const { data: exam } = await sara.post<TavikExam>('/tavik/exams', { subject: 'لغت', questionCount: 6 });
  const own = exam!.questions.filter(({ text }) => text in cards);
  expect(own).toHaveLength(3);
  for (const { text, choices } of own) expect(choices).toContain(cards[text]);
  expect(exam!.questions).toHaveLength(6);
  expect(asked[0]!.messages[0]!.content).toContain('"count":3');
  expect(JSON.stringify(asked)).not.toMatch(/خورشید|moon/);
});

test('the model finds words for a report, and the rules where it fails', async () => {
  const words = { headline: 'تیتر', summary: 'خلاصه', suggestions: ['یک'] };
  const section = { title: 'قوت', body: 'منظم', tone: 'good' };
  const answers = [JSON.stringify({ ...words, sections: [section], metrics: [] }), 'نمی‌دانم'];
  const { asked, coachModel } = await startModel(response => say(answers[asked.length - 1])(response));
  const server = await startServer(undefined, now, false, { coachModel, coachCallsPerDay: 2 });
  const sara = await server.signUp();
  const report = async () => (await sara.get<TavikReport>('/tavik/report')).data!;
  expect((await report()).headline).toBe('هنوز چیزی برای گزارش نیست');
  expect(asked).toHaveLength(0);

  await sara.post('/planning/todos', { title: 'مرور', priority: 'High' });
  const written = await report();
  expect(written).toMatchObject({ ...words, sections: [{ ...section, key: 'section-1' }] });
  expect(written.metrics[0]).toMatchObject({ key: 'study_minutes', value: 0 });
  const headlines = [(await report()).headline, (await report()).headline]; // it babbles, and then the day's calls are used up
  expect(headlines).toEqual(Array(2).fill('این دوره مطالعه‌ای ثبت نشد'));
  expect(asked).toHaveLength(2);
});

test('a report by the model says no number that the figures do not', async () => {
  const section = (body: string) => ({ title: 'مطالعه', body, tone: 'good' });
  const words = {
    headline: '۹۰ دقیقه خواندی',
    summary: 'در ۱ روز، ۱ ساعت و ۳۰ دقیقه.',
    sections: [section('۲۵ درصد تست‌ها درست بود.'), section('تا حالا ۴۱۷ تست زده‌ای.')],
    suggestions: ['۴۵ دقیقه فیزیک بخوان.', 'به ۴۱۷ تست برس.'],
  };
  const answers = [words, { ...words, summary: 'رتبه‌ات ۴۱۷ می‌شود.' }].map(each => JSON.stringify(each));
  const { asked, coachModel } = await startModel(response => say(answers[asked.length - 1])(response));
  const sara = await (await startServer(undefined, now, false, { coachModel })).signUp();
  await sara.post('/study/activities', {
    activityType: 'test',
    subjectName: 'فیزیک',
    totalTests: 20,
    correctTests: 5,
    durationMinutes: 90,
    date: '2026-03-11',
    startedAt: '2026-03-11T05:00:00Z',
    endedAt: '2026-03-11T06:30:00Z',
  });
  const report = async () => (await sara.get<TavikReport>('/tavik/report')).data!;
  const first = await report();
  expect(first).toMatchObject({ headline: words.headline, summary: words.summary });
  expect(first.metrics[0]).toMatchObject({ value: 1, unit: 'ساعت و ۳۰ دقیقه' });
  expect(first.sections.map(({ body }) => body)).toEqual([words.sections[0]!.body]);
  expect(first.suggestions).toEqual([words.suggestions[0]]);
  expect((await report()).summary).toMatch(/^در ۱ روز از این ۳۰ روز/);
});

function babble(response: ServerResponse) {
  const chunk = 'x'.repeat(100_000);
  const write = () => {
    while (!response.destroyed && response.write(chunk));
  };
  response.on('drain', write);
  response.on('error', () => {});
  write();
}

test('stops asking the model when the student no longer waits', async () => {
  let gone = () => {};
  const stopped = new Promise<void>(resolve => (gone = resolve));
  let reached = () => {};
  const waiting = new Promise<void>(resolve => (reached = resolve));
  const { coachModel } = await startModel(response => {
    response.on('close', gone);
    reached();
  });
  const server = await startServer(undefined, now, false, { coachModel });
  const sara = await server.signUp();
  const { headers } = sara;
  const leaving = new AbortController();
  const request = fetch(`${server.address}/api/v1/tavik/chat`, {
    method: 'POST',
    headers: { ...headers, 'content-type': 'application/json' },
    body: JSON.stringify({ message: 'سلام' }),
    signal: leaving.signal,
  });
  await waiting;
  leaving.abort();
  await expect(request).rejects.toThrow();
  await stopped;
});
