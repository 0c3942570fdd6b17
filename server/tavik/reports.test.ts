/*
 * Runs reports through a real server over its routes, from recorded study to saved snapshots. The
 * server reads its clock from a variable of this module, so a test can move time forward without
 * waiting. Study is recorded by a shared helper, and the expected numbers follow from the minutes
 * and dates given to it.
 */
import { expect, test } from 'vitest';
import type { HeatmapEntry, SubjectBreakdownEntry } from '#contract/analytics';
import type { TavikReport, TavikSnapshot, TavikSnapshotSummary } from '#contract/tavik';
import { startServer } from '../test/server';

/**
 * start() sets this back to noon in Tehran, so a test that moves the clock does not disturb the
 * next one.
 */
let time = new Date('2026-03-11T12:00+03:30');
const start = () => {
  time = new Date('2026-03-11T12:00+03:30');
  return startServer(undefined, () => time);
};
type Student = Awaited<ReturnType<Awaited<ReturnType<typeof start>>['signUp']>>;

const study = (
  who: Student,
  date: string,
  subjectName: string,
  minutes: number,
  tests?: [number, number],
) => {
  // Starting at eight leaves room for long sessions: even 720 minutes end at 20:00 on the same
  // day.
  const startedAt = new Date(`${date}T08:00+03:30`);
  return who.post('/study/activities', {
    activityType: tests ? 'test' : 'learning',
    subjectName,
    date,
    durationMinutes: minutes,
    startedAt,
    endedAt: new Date(startedAt.getTime() + minutes * 60_000),
    ...(tests && { totalTests: tests[0], correctTests: tests[1] }),
  });
};

// With today on 11 March, a period of 30 days begins on 10 February. The study of 5 February
// therefore falls in the period before, and that of 10 February tests the first day of the current
// one.
test('reports what the analytics say, against the days before', async () => {
  const sara = await (await start()).signUp();
  await study(sara, '2026-02-05', 'ریاضی', 60, [10, 5]);
  await study(sara, '2026-02-10', 'شیمی', 45);
  // This subject bears the name that the chart gives to the rest, and must still show up with its
  // own 20 minutes.
  await study(sara, '2026-03-08', 'سایر', 20);
  await study(sara, '2026-03-10', 'ریاضی', 90, [20, 15]);
  await study(sara, '2026-03-11', 'فیزیک', 30);
  const { data: todo } = await sara.post<{ id: string }>('/planning/todos', {
    title: 'مرور',
    priority: 'High',
  });
  await sara.patch(`/planning/todos/${todo!.id}/complete`, { complete: true });

  const { data: report } = await sara.get<TavikReport>('/tavik/report?days=30');
  const { data: days } = await sara.get<HeatmapEntry[]>('/analytics/heatmap?from=2026-02-10&to=2026-03-11');
  const { data: subjects } = await sara.get<SubjectBreakdownEntry[]>('/analytics/subject-breakdown?days=30');
  const minutes = days!.reduce((sum, day) => sum + day.minutes, 0);
  expect(minutes).toBe(185);
  expect(report!.metrics.map(({ key, value, unit, delta }) => [key, value, unit, delta])).toEqual([
    ['study_minutes', 3, 'ساعت و ۵ دقیقه', 208.3],
    ['study_days', 4, 'روز', 300],
    ['minutes_per_study_day', 46.3, 'دقیقه', -22.9],
    ['tests', 20, 'تست', 100],
    ['correct_share', 75, 'درصد', 50],
    ['todos_done', 1, 'کار', null],
  ]);
  const series = Object.fromEntries(report!.charts.map(chart => [chart.key, chart.series]));
  // Compared as maps, since the chart puts the rest last while the analytics may order subjects
  // otherwise.
  expect(new Map(series['subjects']!.map(({ label, value }) => [label, value]))).toEqual(
    new Map(subjects!.map(subject => [subject.subjectName, subject.minutes])),
  );
  // Six stretches of five days. The 45 minutes of the first day stand alone, and the last stretch,
  // from 7 March, holds 20 + 90 + 30.
  expect(series['trend']!.map(({ value }) => value)).toEqual([45, 0, 0, 0, 0, 140]);
  expect(series['rhythm']!.reduce((sum, { value }) => sum + value, 0)).toBe(minutes);
  expect(report!.headline).toBe('بیشتر از قبل خوانده‌ای؛ حالا نوبت شیمی است');
  expect(report!.suggestions.filter(({ length }) => length <= 64).length).toBeGreaterThanOrEqual(3);
});

test('tells of study without a subject, and of no subject instead of it', async () => {
  const sara = await (await start()).signUp();
  await study(sara, '2026-03-10', 'مطالعه آزاد', 720);
  await study(sara, '2026-03-11', 'عربی', 10);
  const { data: report } = await sara.get<TavikReport>('/tavik/report');
  expect(report!.summary).toContain(
    '۱۲ ساعت از آن نام درس نداشت. میان درس‌ها، بیشترین وقتت به عربی رسید: ۱۰ دقیقه.',
  );
  const [, subjects] = report!.charts;
  // The largest share is 12 hours, so the whole chart is expected in hours; the second subject
  // just has to be there.
  expect(subjects).toMatchObject({ caption: 'ساعت مطالعه‌ی هر درس', series: [{ value: 12 }, {}] });
});

test('saves a report a day, keeps it as it was, and gives it to nobody else', async () => {
  const server = await start();
  const [sara, omid] = [await server.signUp(), await server.signUp()];
  const save = (confirmed = false) =>
    sara.post<{ snapshot: TavikSnapshot }>('/tavik/reports', { days: 30, confirmed });
  // Reading a report without data works and gives empty lists, while saving one is refused.
  expect((await sara.get<TavikReport>('/tavik/report')).data).toMatchObject({ metrics: [], charts: [] });
  expect(await save()).toMatchObject({ status: 400, errorCode: 'Tavik.NoReportData' });

  await study(sara, '2026-03-10', 'ریاضی', 90);
  // Sent together, both requests may pass the first check; the one that saves second must then
  // meet the conflict.
  const both = await Promise.all([save(), save()]);
  expect(both.map(({ status }) => status).sort()).toEqual([200, 409]);
  const first = both.find(({ data }) => data)!.data!.snapshot;
  await study(sara, '2026-03-11', 'فیزیک', 30);
  const second = (await save(true)).data!.snapshot;
  expect((await sara.get(`/tavik/reports/${first.id}`)).data).toEqual(first);
  // A day and one second after the earlier reports, so the third is saved without confirmation.
  time = new Date('2026-03-12T12:00:01+03:30');
  const third = (await save()).data!.snapshot;

  const { data: list } = await sara.get<{ items: TavikSnapshotSummary[] }>(
    '/tavik/reports?page=1&pageSize=50',
  );
  expect(list!.items.map(({ id }) => id)).toEqual([third.id, second.id, first.id]);
  expect(list!.items[0]).toEqual({
    id: third.id,
    days: 30,
    headline: third.report.headline,
    generatedAtUtc: '2026-03-12T08:30:01.000Z',
  });
  const compare = (who: Student, ...ids: string[]) =>
    who.get<TavikSnapshot[]>(`/tavik/reports/compare?${ids.map(id => `ids=${id}`).join('&')}`);
  const { data: compared } = await compare(sara, second.id, first.id);
  expect(compared!.map(({ id }) => id)).toEqual([second.id, first.id]);
  // 120 and 90 minutes, both in hours so that they can be compared. The order is that of the ids
  // in the query, not of saving.
  expect(compared!.map(({ report }) => report.metrics[0])).toMatchObject([
    { value: 2, unit: 'ساعت' },
    { value: 1.5, unit: 'ساعت' },
  ]);
  expect((await compare(sara, first.id)).status).toBe(400);
  // Another student gets the same 404 as for a report that does not exist, which does not reveal
  // that the id is taken.
  expect((await compare(omid, second.id, first.id)).status).toBe(404);
  expect((await omid.get(`/tavik/reports/${first.id}`)).status).toBe(404);
});
