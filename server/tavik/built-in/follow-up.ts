import type { TavikChatTurn } from '#contract/tavik';
import type { StudyFacts } from '../study-facts';
import { asksForTime, namesExam } from './exam-plan';
import { asksForUnit, formulaGoingOn } from './formulas';
import { asksWhetherRight } from './habits';
import { kindAfter, markOf } from './kind-after';
import { findSubjects, type Question } from './question';
import { daysUntilNamed } from './question-day';
import { type KindOfQuestion, type QuestionKind, questionKinds } from './question-kind';
import { entryMark } from './ready-answers';
import { daysBefore } from './spans';
import { fold } from './spoken-text';
import { isOwn, type Wish, wishAfter, wishes } from './wish';

/** Their answers are tips. */
const isTip = new Set<QuestionKind>(['advice', 'motivation']);
const tips = new Set<Wish>(['session-advice', 'when-to-study', 'careless', 'fewer-mistakes', 'test-speed']);
/** Their answers may single out a subject. */
const namesSubject = new Set<QuestionKind>(['exam-days', 'mistakes', 'tests', 'past-study']);

const wantsEasier = /(?:^| )(?:راحت|اسون|اسان|سبک|ساده) ?تر/;
const asksSame = /(?:^| )(?:چی|چطور)$/;

/** The subject that an answer is about: what it stresses last, or else quotes first. */
function subjectIn(answer: string, { subjects }: StudyFacts): string | null {
  const own = subjects.map(({ subjectName }) => subjectName);
  const named = (parts: RegExp) => (answer.match(parts) ?? []).flatMap(part => findSubjects(fold(part), own));
  return named(/\*\*[^*]+\*\*/g).at(-1) ?? named(/«[^»]+»/g)[0] ?? null;
}

/** A question that was answered, with the subject that its answer has named. */
export const answered = (
  question: Question,
  answer: TavikChatTurn | undefined,
  facts: StudyFacts,
): Question =>
  question.subject !== null || answer?.role !== 'assistant' || !namesSubject.has(question.kinds[0]!.kind)
    ? question
    : { ...question, subjectOfAnswer: subjectIn(answer.content, facts) };

/** What a question was about, for those who have learned what follows on what. */
function marksOf(question: Question): string[] {
  const { kind } = question.kinds[0]!;
  return [
    markOf('kind', questionKinds.indexOf(kind)),
    ...(isOwn.has(kind) ? [markOf('wish', wishes.indexOf(question.wish))] : entryMark(question)),
  ];
}

function after(earlier: Question, question: Question): Question {
  const { kinds, folded } = earlier;
  const { subject, subjects } = question.subject ? question : earlier;
  return { ...question, kinds, subject, subjects, before: { marks: marksOf(earlier), folded } };
}

type Continue = (earlier: Question, question: Question) => Question | null;

/** What a message changes of a question of that kind. */
const sameKind: Partial<Record<QuestionKind, Continue>> = {
  advice: after,
  place: after,
  greeting: after,
  // "مساحتش چی", "واحدش چیه"
  formula: (earlier, question) => {
    const { folded } = question;
    if (asksForUnit(folded)) return { ...earlier, folded: `${folded} ${earlier.folded}` };
    if (!isRest(question)) return null;
    const name = formulaGoingOn(earlier.folded, folded);
    return name || asksSame.test(folded) ? { ...earlier, folded: `فرمول ${name ?? folded}` } : null;
  },
  plan: planContinued,
};

/** The same plan, but for what the message says of it: "سبک ترش کن", "جمعه چی بخونم پس", "سه شنبه ها کلاس دارم" */
function planContinued(earlier: Question, question: Question): Question | null {
  const { planDays, planDay, minutes, busy, pace, folded, subject } = question;
  // "زیستم هم بذار توش", "ریاضیشو بیشتر کن"
  if (subject && / (?:هم|بیشتر|زیاد) /.test(folded)) {
    const besides = [...(earlier.besides ?? []), subject];
    if (!earlier.subjects.length) return { ...earlier, besides };
    return {
      ...earlier,
      subjects: [...new Set([...earlier.subjects, subject])],
      folded: `${earlier.folded} ${folded}`,
    };
  }
  if (subject) return null;
  // "روزی چند ساعت میشه", "زیاد نیست؟"
  if (asksForTime(folded) || (pace === 1 && asksWhetherRight.test(folded))) {
    return { ...earlier, isTimeOnly: true };
  }
  if ((planDays ?? planDay ?? minutes) === null && !busy.length && pace === 1) return null;
  return {
    ...earlier,
    isTimeOnly: false,
    suggestion: undefined,
    planDays: planDays ?? earlier.planDays,
    planDay: planDays === null && !busy.length ? (planDay ?? earlier.planDay) : null,
    minutes: minutes ?? earlier.minutes,
    busy: [...earlier.busy, ...busy],
    // A named time says how long the days are, whatever was said before.
    pace: minutes === null ? earlier.pace * pace : pace,
  };
}

/** What else there is to say to a question, for whom its answer was of no use. */
export function another(question: Question): Question {
  const { kind } = question.kinds[0]!;
  if (kind === 'place') return question;
  return (isTip.has(kind) && kind !== 'advice') || (isOwn.has(kind) && tips.has(question.wish))
    ? { ...question, kinds: [{ kind: 'advice', share: 1 }] }
    : { ...question, suggestion: (question.suggestion ?? 0) + 1 };
}

/**
 * The whole question that a message asks: what it leaves out is taken from the question before and its answer. Null for
 * a message that is whole by itself.
 */
export function continued(earlier: Question, question: Question, today: string): Question | null {
  const { folded, subjects } = question;
  const [{ kind }] = earlier.kinds as [KindOfQuestion];
  if (kind === 'what-now' && wantsEasier.test(folded)) return { ...earlier, suggestion: -1 };
  const marks = marksOf(earlier);
  const meant = kindAfter(marks, folded);
  if (!meant) return null;
  if (meant === 'another') return { ...another(earlier), isRefused: true };
  const known = earlier.subject ? earlier.subjects : [earlier.subjectOfAnswer ?? []].flat();
  // Whoever asks where to begin with a subject wants to know how.
  const isHow = meant === 'what-now' && isTip.has(kind) && known.length > 0;
  const kinds = [{ kind: isHow ? 'advice' : meant, share: 1 }];
  // "فقط یه ساعت وقت دارم", "چند ساعت براش بذارم"
  if (kind === 'what-now' && question.minutes) return { ...earlier, minutes: question.minutes };
  if (kind === 'what-now' && meant === 'how-much') return { ...earlier, isTimeOnly: true };
  if (isOwn.has(meant)) return { ...ownContinued(earlier, question, known, marks), kinds };
  const about = subjects.length ? subjects : known;
  const whole = { subjects: about, subject: about[0] ?? null };
  // The day of the exam that was spoken of: "سه روز دیگه"
  const inDays = namesExam(earlier.folded) ? daysUntilNamed(`امتحان ${folded}`, today) : null;
  if (meant === kind) {
    return (
      sameKind[kind]?.(earlier, question) ?? {
        ...earlier,
        ...whole,
        inDays: inDays ?? earlier.inDays,
        folded: `${subjects.length ? earlier.rest : earlier.folded} ${folded}`,
      }
    );
  }
  const spans = question.spans.length ? question.spans : earlier.spans;
  const named = `${about.map(fold).join(' ')} ${folded}`.trim();
  return {
    ...question,
    ...whole,
    kinds,
    inDays,
    spans,
    before: { marks, folded: earlier.folded },
    folded: named,
  };
}

const isRest = ({ folded }: Question) => /^(?:\S+ ?){1,2}$/.test(folded) || asksSame.test(folded);

/** They are about all subjects. */
const seeksSubject = new Set<Wish>([
  ...(['subjects', 'most-subject', 'least-subject', 'neglected', 'not-studied'] as const),
  ...(['best-tests', 'weak-tests'] as const),
]);

const opposites: Wish[][] = [
  ['most-subject', 'least-subject'],
  ['best-tests', 'weak-tests'],
  ...['day', 'week', 'month', 'weekday'].map(unit => [`best-${unit}`, `worst-${unit}`] as Wish[]),
];
/** After "بیشترین وقتم برا کدوم درس بود", "کمترین چی" asks for a subject, too. */
function ofSameSort(earlier: Wish, wanted: Wish, { folded }: Question): Wish {
  const pair = opposites.find(each => each.includes(earlier));
  const side = opposites.findIndex(each => each.includes(wanted));
  if (!pair || side < 0 || /(?:^| )(?:روز|هفته|ماه|درس)/.test(folded)) return wanted;
  return pair[opposites[side]!.indexOf(wanted)]!;
}

/** Two of these are compared as they are: "میانگین این ماهم" and then "از ماه پیش بیشتره؟" */
const comparable = new Set<Wish>([
  ...(['day-average', 'week-average', 'study-days', 'sessions', 'longest-session'] as const),
  ...(['tests', 'tests-right', 'tests-wrong'] as const),
]);

/** "دیروز چی؟" asks for yesterday what the question before it has asked for another day. */
function ownContinued(earlier: Question, question: Question, known: string[], marks: string[]): Question {
  const wanted = wishAfter(marks, question.folded);
  const isCompared = wanted === 'compared' || wanted === 'compared-tests';
  const isSame = wanted === 'same' || (isCompared && comparable.has(earlier.wish));
  const wish = isSame ? earlier.wish : ofSameSort(earlier.wish, wanted, question);
  const [before] = earlier.spans;
  const spans = question.spans.map(span =>
    // After "هفته پیش", "هفته قبلش" is the one before
    span.name === before?.name && / قبل/.test(question.folded) ? daysBefore(span) : span,
  );
  const named = isCompared && known.length === 1 ? [...known, ...question.subjects] : question.subjects;
  const subjects = question.subject ? named : seeksSubject.has(wish) && !isSame ? [] : known;
  return {
    ...question,
    ...{ wish, subjects, subject: subjects[0] ?? null },
    spans: isCompared ? [...earlier.spans, ...spans] : spans.length ? spans : earlier.spans,
  };
}
