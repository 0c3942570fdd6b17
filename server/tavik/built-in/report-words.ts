/*
 * Puts a student's study figures into the Persian words of a report: headline, summary, sections
 * and suggestions. reportWords answers at once where there is no content. Otherwise findingsOf
 * boils the figures down to a few findings, with null for what the figures don't support, and the
 * writers turn these into sentences. A sentence without its finding becomes false and is dropped
 * when the pieces are joined. Nothing is stored, so the words depend on the figures alone.
 */
import { formatMinutesText } from '#contract/rules/minutes-text';
import type { TavikReport, TavikSection } from '#contract/tavik';
import type { SubjectProgress } from '../../study/progress';
import { hasContent, type ReportFigures } from '../report-figures';
import { isWeak, neglectedSubjects, share, testedSubjects } from './compared-subjects';
import { canAskAbout } from './exam-offers';
import { fa, percentText } from './words';

export type ReportWords = Pick<TavikReport, 'headline' | 'summary' | 'sections' | 'suggestions'>;

/** In percent: a smaller change says nothing. */
const CHANGE = 10;
/**
 * Suggestions beyond this are cut from the end, so their order is their priority.
 */
const MAX_SUGGESTIONS = 4;

/**
 * Drops empty strings as well as false. With nothing left it returns an empty string, which makes
 * a section disappear.
 */
const joined = (...sentences: (string | false)[]) => sentences.filter(Boolean).join(' ');

/** Sentences about the figures, each of which is only said where a figure bears it out. */
export function reportWords(figures: ReportFigures): ReportWords {
  if (!hasContent(figures)) {
    return {
      headline: 'هنوز چیزی برای گزارش نیست',
      summary: `در ${fa(figures.days)} روز گذشته مطالعه یا برنامه‌ای ثبت نکرده‌ای. با اولین جلسه، گزارشت هم شروع می‌شود.`,
      sections: [],
      suggestions: [],
    };
  }
  const findings = findingsOf(figures);
  return {
    headline: headline(figures, findings),
    summary: summary(figures),
    sections: sections(figures, findings),
    suggestions: suggestions(figures, findings),
  };
}

interface Findings {
  /** In percent against the days before; null where there were none. */
  change: number | null;
  /** The share of days with study. */
  regularity: number;
  /**
   * At most two names, of subjects with study time, in the order of the figures.
   */
  top: string[];
  neglected: { name: string; days: number } | null;
  weak: SubjectProgress | null;
  strong: SubjectProgress | null;
  /**
   * The part of the day with the most study, and its share from 0 to 1.
   */
  best: { part: string; share: number } | null;
}

function findingsOf(figures: ReportFigures): Findings {
  const { minutes, previousMinutes, studyDays, days, subjects, rhythm } = figures;
  // Read as sorted from the lowest share of right answers to the highest: the first is taken as
  // weakest, the last as strongest. A single subject is both, and an empty list leaves weak and
  // strong null.
  const tested = testedSubjects(figures);
  // Sorts a copy, so that the figures keep their own order.
  const [best] = [...rhythm].sort((one, other) => other.value - one.value);
  // A best part needs a total of at least 60 and 35 percent of it. Values of 50, 30 and 20 give a
  // share of 0.5; 30 and 20 alone are too little. The minimum also rules out dividing by zero.
  const sum = rhythm.reduce((total, { value }) => total + value, 0);
  const [weakest, strongest] = [tested[0], tested.at(-1)];
  // Going from 90 minutes to 120 is a change of 33. Without earlier minutes there is nothing to
  // divide by, hence null.
  return {
    change: previousMinutes ? Math.round((100 * (minutes - previousMinutes)) / previousMinutes) : null,
    regularity: studyDays / days,
    top: subjects
      .filter(subject => subject.minutes > 0)
      .slice(0, 2)
      .map(({ subjectName }) => subjectName),
    neglected: neglectedSubjects(figures)[0] ?? null,
    weak: weakest && isWeak(weakest) ? weakest : null,
    strong: strongest && share(strongest) >= 0.75 ? strongest : null,
    best:
      best && sum >= 60 && best.value / sum >= 0.35 ? { part: best.label, share: best.value / sum } : null,
  };
}

function headline({ minutes }: ReportFigures, { change, neglected }: Findings): string {
  // Must come first: without study and without earlier minutes, change is null and the text would
  // praise a good start.
  if (!minutes) return 'این دوره مطالعه‌ای ثبت نشد';
  const next = neglected ? `؛ حالا نوبت ${neglected.name} است` : '';
  // Null has to be caught before the comparisons, where it would fail both and pass for a steady
  // course. After that, 10 counts as more, −10 as less, and 9 as steady.
  if (change === null) return `شروع خوبی بود${next}`;
  if (change >= CHANGE) return `بیشتر از قبل خوانده‌ای${next}`;
  if (change <= -CHANGE) return `این دوره کمتر خوانده‌ای${next}`;
  return `روندت ثابت مانده${next}`;
}

function summary(figures: ReportFigures): string {
  const { days, minutes, studyDays, doneTodos, openTodos } = figures;
  const { change, top } = findingsOf(figures);
  if (!minutes) {
    return joined(
      `در ${fa(days)} روز گذشته مطالعه‌ای ثبت نکرده‌ای.`,
      doneTodos > 0 && `${fa(doneTodos)} کار از برنامه‌ات را انجام داده‌ای.`,
      openTodos > 0 && `${fa(openTodos)} کار باز در برنامه‌ات داری.`,
    );
  }
  // With null or 0 this says "less", but the sentence that uses it is then left out. Here a change
  // of 3 percent is still told, though the headline calls it steady.
  const direction = (change ?? 0) > 0 ? 'بیشتر' : 'کمتر';
  return joined(
    `در ${fa(studyDays)} روز از این ${fa(days)} روز درس خواندی، روی‌هم ${formatMinutesText(minutes)}.`,
    change !== null &&
      change !== 0 &&
      `این ${fa(Math.abs(change))} درصد ${direction} از ${fa(days)} روز قبلش است.`,
    whereMostWent(figures, top),
  );
}

/** Study without a subject counts too, or little of one would seem to be most of it. */
function whereMostWent({ freeMinutes, subjects }: ReportFigures, top: string[]): string | false {
  const [first] = subjects;
  // A subject is named only if it has at least as many minutes as study without a subject. With 60
  // such minutes and subjects of 80 and 40, only the first is named; with 100, the text gives
  // those minutes and then the leading subject. The lookup finds each name because top is drawn
  // from the same subjects.
  const most = top.filter(name => subjects.find(each => each.subjectName === name)!.minutes >= freeMinutes);
  if (most.length) return `بیشترین وقتت به ${most.join(' و ')} رسید.`;
  return joined(
    freeMinutes > 0 && `${formatMinutesText(freeMinutes)} از آن نام درس نداشت.`,
    first !== undefined &&
      first.minutes > 0 &&
      `میان درس‌ها، بیشترین وقتت به ${first.subjectName} رسید: ${formatMinutesText(first.minutes)}.`,
  );
}

function sections(figures: ReportFigures, findings: Findings): TavikSection[] {
  const { studyDays, days, minutes } = figures;
  const { regularity, strong, neglected, weak, best } = findings;
  // Returns a list of one section or none, so that spreading it below leaves out a section without
  // text.
  const section = (key: string, title: string, tone: TavikSection['tone'], body: string) =>
    body ? [{ key, title, body, tone }] : [];
  // Regularity counts as a strength from 0.6 and as falling behind below 0.4, with silence
  // between. Of 7 days, 5 are praised, 4 or 3 go unmentioned, and 2 bring up the 5 days missed.
  // The average per day is only worked out where there are study days to divide by.
  return [
    ...section(
      'strength',
      'قوتت',
      'good',
      joined(
        regularity >= 0.6 && `منظم بوده‌ای: ${fa(studyDays)} روز از ${fa(days)} روز درس خوانده‌ای.`,
        strong !== null && `${percentText(share(strong))} تست‌های ${strong.subjectName} را درست زده‌ای.`,
      ),
    ),
    ...section(
      'behind',
      'جاماندگی',
      'warn',
      joined(
        neglected !== null && `${fa(neglected.days)} روز است سراغ ${neglected.name} نرفته‌ای.`,
        weak !== null && `از تست‌های ${weak.subjectName} فقط ${percentText(share(weak))} درست بوده.`,
        minutes > 0 && regularity < 0.4 && `${fa(days - studyDays)} روز از این دوره بدون مطالعه گذشته.`,
      ),
    ),
    ...section(
      'pattern',
      'الگوی تو',
      'info',
      joined(
        best !== null && `${percentText(best.share)} مطالعه‌ات در بخش ${best.part} روز بوده.`,
        studyDays > 0 &&
          `روزهایی که درس می‌خوانی، به‌طور میانگین ${formatMinutesText(Math.round(minutes / studyDays))} می‌خوانی.`,
      ),
    ),
  ];
}

function suggestions(figures: ReportFigures, { neglected, weak, regularity, best }: Findings): string[] {
  const { minutes, openTodos, tests } = figures;
  // Listed by urgency. False entries are removed before the cut, so they take up no place. The
  // last line has no condition: it keeps the list from being empty, and shows when at most three
  // others apply.
  return [
    neglected !== null && `جلسه‌ی بعدی را با ۳۰ دقیقه ${neglected.name} شروع کن.`,
    weak !== null &&
      (canAskAbout(weak.subjectName)
        ? `این هفته یک آزمون کوتاه از ${weak.subjectName} بده.`
        : `این هفته غلط‌های ${weak.subjectName} را مرور کن.`),
    openTodos === 1 && 'یک کار باز داری؛ امروز تمامش کن.',
    openTodos > 1 && `از ${fa(openTodos)} کار بازت، امروز یکی را تمام کن.`,
    regularity < 0.6 && 'هر روز بخوان، حتی اگر ۱۵ دقیقه باشد.',
    best !== null && `سخت‌ترین درس را برای ${best.part} بگذار.`,
    minutes > 0 && !tests && 'بعد از هر جلسه چند تست بزن و تعدادش را ثبت کن.',
    'هفته‌ی بعد دوباره همین گزارش را ببین.',
  ]
    .filter(each => each !== false)
    .slice(0, MAX_SUGGESTIONS);
}
