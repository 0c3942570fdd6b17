/*
 * Answers questions about the student's own record by looking up the question's label in one of
 * two tables of functions. One table holds answers that make sense only once some study is
 * recorded, the other those that run in any case. ownAnswer reads the label, checks the facts for
 * study where the first table calls for it, and then passes question and facts on to the chosen
 * entry. Most of the work is done by the imported answer functions; here they are only chosen,
 * combined or given a general tip.
 */
import { advice } from './advice';
import * as own from './fact-answers';
import { places } from './app-guide';
import * as calendar from './calendar-answers';
import * as cards from './card-answers';
import { comparedExams, examReady, lessonOn } from './exam-plan';
import * as goals from './goal-answers';
import { howMuch } from './habits';
import { wantedOf } from './labels';
import type { Answer, Question } from './question';
import { minutesNamed } from './question-day';
import * as study from './history-answers';
import { extremePeriod, extremeSubject } from './study-extremes';
import { catchUp, forecast, progress, subjectsProgress } from './study-progress';
import { paragraphs } from './words';

/** The tip alone helps those who have not studied yet, or just heard their figures. */
const withTip =
  (answer: Answer, tip: string): Answer =>
  async (question, facts) =>
    paragraphs(!question.isAskedOn && own.hasStudied(facts) && (await answer(question, facts)), tip);

/**
 * Serves twice: as the tip under 'when-to-study', and in 'hours' in place of figures while nothing
 * has been studied.
 */
const sameHour =
  '**توصیه‌ی کلی:** صبح یا شب فرق زیادی ندارد. ساعتی خوب است که هر روز بتوانی سرش بنشینی و جای خوابت را نگیرد.';
const shortBreaks =
  '**توصیه‌ی کلی:** ۲۵ تا ۵۰ دقیقه بخوان و بعد ۵ تا ۱۰ دقیقه استراحت کن. بعد از سه چهار بار، نیم ساعت.';
/**
 * Adapts a function of the facts alone to the shape of an Answer, so that both tables can use it.
 */
const sittings: Answer = (_, facts) => own.sittings(facts);
/**
 * Names what can be asked instead, so that the student is not left with a bare refusal.
 */
const notKept =
  'این را جدا ثبت نمی‌کنم. زمان هر درس، تست‌ها، جلسه‌ها، فلش‌کارت‌ها و کارهایت را می‌دانم؛ یکی از این‌ها را بپرس.';
/**
 * Stands before the advice on faster tests, which is given without any figure of the student's
 * own.
 */
const noSpeed = 'زمان هر تست را ثبت نمی‌کنم، پس سرعتت را نمی‌دانم.';

/** Which subjects go best is seen from their tests. */
const byTests: Answer = (question, facts) => {
  // Checked before the time spans, so a question that names two subjects and a span is answered as
  // a comparison.
  if (question.subjects.length > 1) return study.compared('share')(question, facts);
  // With one subject or none, a named span leads to the shares by subject and no span to the
  // general test figures.
  return (question.spans.length ? study.bySubject('share') : own.tests)(question, facts);
};

/** What needs study. */
const ofStudy = {
  time: study.time,
  'part-of-day': study.atPartOfDay,
  'days-over': study.daysOver,
  'last-tests': study.lastTests,
  'subject-progress': subjectsProgress,
  compared: study.compared('time'),
  subjects: study.bySubject('time'),
  'each-day': study.oneByOne,
  'day-average': study.amount('average'),
  'week-average': study.amount('weekly', 28),
  'study-days': study.amount('days'),
  'free-days': study.freeDays,
  regularity: study.regularity,
  first: study.edge('first'),
  last: study.edge('last'),
  'most-subject': extremeSubject(true),
  'least-subject': extremeSubject(false),
  'best-day': extremePeriod(true, 'day'),
  'worst-day': extremePeriod(false, 'day'),
  'best-week': extremePeriod(true, 'week'),
  'worst-week': extremePeriod(false, 'week'),
  'best-month': extremePeriod(true, 'month'),
  'worst-month': extremePeriod(false, 'month'),
  'best-weekday': extremePeriod(true, 'weekday'),
  'worst-weekday': extremePeriod(false, 'weekday'),
  neglected: study.neglected,
  'not-studied': study.notStudiedAtAll,
  enough: study.enough,
  progress: progress(true),
  forecast,
  'catch-up': catchUp,
  'time-share': study.timeShares,
  overview: study.overview,
  'weak-point': own.mistakes,
  judged: study.regularity,
  'start-hour': study.hours,
  sessions: study.amountOr('sessions', sittings),
  'longest-session': study.longestSession,
  tests: study.amountOr('tests', own.tests),
  'tests-right': study.amountOr('share', own.tests),
  'tests-wrong': study.amount('wrong'),
  'best-tests': byTests,
  'weak-tests': byTests,
  'compared-tests': study.compared('share'),
  'tests-progress': progress(false),
} satisfies Record<string, Answer>;

/**
 * These run even when no study is recorded, so each has to cope with that itself. Moving a key
 * between the two tables changes whether ownAnswer may stop it with noStudyYet.
 */
const others = {
  // Either the figures or the tip, never both; 'when-to-study' is the entry that puts the tip
  // beneath the figures.
  hours: (question, facts) =>
    own.hasStudied(facts) ? study.hours(question, facts) : paragraphs(sameHour, own.noStudyYet),
  'when-to-study': withTip(study.hours, sameHour),
  'session-advice': withTip(sittings, shortBreaks),
  'test-speed': () => paragraphs(noSpeed, advice['faster-tests']),
  mistakes: own.mistakes,
  careless: withTip(own.mistakes, advice.carelessness),
  'fewer-mistakes': withTip(own.mistakes, advice['wrong-answers']),
  'goal-today': goals.goalToday,
  'goal-days': goals.goalDays,
  'goal-span': goals.goalOfSpan,
  'goal-fit': goals.rightGoal,
  'goal-outlook': goals.goalOutlook,
  'goal-change': () => `خودم نمی‌توانم عوضش کنم. ${places.goal}`,
  target: goals.target,
  'not-kept': () => notKept,
  'cards-due': cards.dueInDecks,
  'cards-known': cards.knownCards,
  'cards-reviewed': cards.reviewedCards,
  'cards-hard': (_, facts) => cards.hardCards(facts),
  streak: own.streak,
  'longest-streak': own.longestRun,
  'streak-rules': own.streakRules,
  // The lesson plan comes first; only null or undefined from it lets the agenda answer.
  todos: (question, facts) => lessonOn(question, facts) ?? calendar.agenda(question, facts),
  done: calendar.doneTasks,
  late: calendar.lateTasks,
  change: calendar.changeOfTasks,
  date: (question, facts) => lessonOn(question, facts) ?? calendar.dateOf(question, facts),
  clock: () => 'ساعت را نمی‌بینم؛ بالای صفحه‌ی گوشی‌ات است.',
  exams: calendar.examDays,
  'exam-after': calendar.examsAfter,
  'exam-gap': calendar.examGap,
  'least-ready': (_, facts) => comparedExams(facts),
  'exam-ready': examReady,
} satisfies Record<string, Answer>;

/**
 * The tables share no key. If one were added to both, the entry in others would win here, while
 * ownAnswer would still demand study for it.
 */
const answers = { ...ofStudy, ...others };
/** What may be wanted of the student's own figures, goals, tasks and exams. */
export type Wanted = keyof typeof answers;

/**
 * Looks up the answer for the question's label. Without recorded study, an entry of ofStudy is
 * replaced by one of three replies, depending on whether the student asks on and names a length of
 * time.
 */
export const ownAnswer: Answer = (question, facts) => {
  // The cast is not checked at run time: every label that leads here must yield a key of one of
  // the tables, or the call below fails on undefined.
  const wanted = wantedOf(question.label) as Wanted;
  if (!(wanted in ofStudy) || own.hasStudied(facts)) return answers[wanted](question, facts);
  // The plain notice is for the first question only. Someone asking on who names a time, say one
  // hour (1 × 60 = 60 minutes), gets howMuch; null or zero minutes lead to nothingOf.
  if (!question.isAskedOn) return own.noStudyYet;
  // "زیاد نیست؟ من الان ۱ ساعتم به زور میخونم"
  return minutesNamed(question.folded) ? howMuch(question, facts) : nothingOf(question);
};

/** For whoever has heard that there is no study yet. */
const nothingOf = ({ subject }: Question) =>
  subject
    ? `از ${subject} هم هنوز چیزی ثبت نکرده‌ای. امروز ۲۵ دقیقه با [زمان‌سنج](/activity) بخوانش.`
    : 'هنوز نمی‌شود گفت، چون چیزی ثبت نشده؛ شاید بیشتر خوانده باشی. آنچه بدون زمان‌سنج خوانده‌ای را در [مطالعه](/activity) دستی وارد کن.';
