import type { TavikChatTurn } from '#contract/tavik';
import type { StudyFacts } from '../study-facts';
import { asksForLeastReady, asksForTime, asksIfEnough } from './exam-plan';
import { asksForUnit, formulaGoingOn } from './formulas';
import { findSubjects, type Question } from './question';
import { daysUntilNamed } from './question-day';
import { type KindOfQuestion, likelyKinds, type QuestionKind } from './question-kind';
import { fold, holds } from './spoken-text';

/** In words: a longer message says all that it means. */
const LONGEST = 7;
/** A kind that is less likely says nothing beside what was spoken of before. */
const TELLING = 0.3;
const SURE = 0.5;

/** What these ask can be asked of any subject. */
const ofSubject = new Set<QuestionKind>([
  ...(['subject', 'plan', 'exam-days', 'order-exam', 'mistakes', 'tests', 'past-study', 'how-much'] as const),
]);
/** They are asked of a subject that was just spoken of. */
const takesSubject = new Set<QuestionKind>(['how-much', 'what-now', 'plan', 'order-exam', 'mistakes']);
/** Their answers may single out a subject. */
const namesSubject = new Set<QuestionKind>(['exam-days', 'mistakes', 'tests', 'past-study']);
/** They are about the student or the coach, not about what was spoken of. */
const byItself = new Set<QuestionKind>(['greeting', 'motivation', 'complaint', 'identity']);

const namesExam = holds('امتحان', 'آزمون', 'کوییز', 'کنکور');
const namesDay = /(?:^| )(?:امروز|امشب|الان|فردا|پس ?فردا|دیروز|\S*شنبه|جمعه)(?: |$)/;
/** The ending of "چکارش", "نخوندمش" and "براش", but not that of "ورزش" */
const refersBack =
  /(?:^| )(?:اونو?|قبلی|(?!(?:پی|ورز|اموز|خود|تلا|ارام|دان|بخ|رو|گو|با|افزای|پرس|کو|ارز|پیدای|شی|کدوم)ش )\S{2,}ش(?:ون)?|^(?:خب )?چرا) /;
const wantsOther =
  /(?:^| )(?:(?:یه|یک) (?:چیز|کار|درس) ?(?:دیگه|دیگر)|یکی دیگه|بعدش|بعدیش?|(?:اون|این)و? نه) /;
const wantsEasier = /(?:^| )(?:راحت|اسون|اسان|سبک|ساده) ?تر/;
/** "خب چکار کنم بهتر شه", "از کی شروع کنم" */
const goesOn = /^(?:خب|پس|حالا) |(?:^| )(?:شروع|چکار) کنم/;
/** After a plan they are no wishes for it, though they may name days. */
const notOfPlan = new Set<QuestionKind>([
  ...(['past-study', 'exam-days', 'agenda', 'tests', 'order-exam', 'unrelated'] as const),
]);
/** Their answers are amounts. */
const isAmount = new Set<QuestionKind>(['past-study', 'goal', 'tests', 'sittings', 'how-much']);
const judges = /^(?:(?:خب|این|الان|به نظرت|خیلی) )*(?:کم|زیاد|کافی|بس|خوب|بد)(?:ه|ست|یه)?(?: یا \S+)?$/;
const asksSame = /(?:^| )(?:چی|چطور)$/;
/** Beside a subject they ask nothing. */
const unsaying =
  /(?<![^ ])(?:نه|از|برا|برای|واسه|تو|در|درس|باشه|باشد|چی|چطور|رو|را|و|هم|خب|پس|حالا|منظورم|بود|لطفا|هفتم|هشتم|نهم|دهم|یازدهم|دوازدهم|میخوام|گفتم|اون|امتحان)(?![^ ])/g;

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

type Continue = (earlier: Question, question: Question) => Question | null;

/** What a short message can ask only after a question of that kind. */
const afterKind: Partial<Record<QuestionKind, Continue>> = {
  // Something else than the coach has suggested: "اون نه", "یه چیز راحت تر بگو"
  'what-now': (earlier, { folded, subject, kinds }) => {
    if (wantsEasier.test(`${folded} `)) return { ...earlier, suggestion: -1 };
    const isRefused = subject !== null && kinds[0]!.kind === 'motivation';
    if (!isRefused && !wantsOther.test(`${folded} `)) return null;
    return { ...earlier, suggestion: (earlier.suggestion ?? 0) + 1 };
  },
  // "مساحتش چی", "واحدش چیه"
  formula: (earlier, question) => {
    const { folded } = question;
    if (asksForUnit(folded)) return { ...earlier, folded: `${folded} ${earlier.folded}` };
    if (!isRest(question)) return null;
    const name = formulaGoingOn(earlier.folded, folded);
    return name || asksSame.test(folded) ? { ...earlier, folded: `فرمول ${name ?? folded}` } : null;
  },
  plan: planContinued,
  // "برای کدومش کمتر آماده ام", "چقدر وقت دارم"
  'exam-days': (earlier, { folded, kinds, subject }) => {
    if (asksForLeastReady(folded)) return { ...earlier, folded: `${earlier.folded} ${folded}` };
    return kinds[0]!.kind === 'exam-days' && !subject && !namesExam(folded) ? earlier : null;
  },
  'past-study': pastContinued,
};

/** The same plan, but for what the message says of it: "سبک ترش کن", "جمعه چی بخونم پس", "سه شنبه ها کلاس دارم" */
function planContinued(earlier: Question, question: Question): Question | null {
  const { planDays, planDay, minutes, busy, pace, folded, kinds, subject } = question;
  // "زیستم هم بذار توش"
  if (subject && / هم /.test(folded)) {
    const subjects = [...new Set([...earlier.subjects, subject])];
    return { ...earlier, subjects, subject, folded: `${earlier.folded} ${folded}` };
  }
  const isOther = kinds[0]!.share >= SURE && notOfPlan.has(kinds[0]!.kind) && !asksSame.test(folded);
  if (subject || isOther) return null;
  if (asksForTime(folded)) return { ...earlier, isTimeOnly: true };
  if ((planDays ?? planDay ?? minutes) === null && !busy.length && pace === 1) return null;
  return {
    ...earlier,
    isTimeOnly: false,
    planDays: planDays ?? earlier.planDays,
    planDay: planDays === null && !busy.length ? (planDay ?? earlier.planDay) : null,
    minutes: minutes ?? earlier.minutes,
    busy: [...earlier.busy, ...busy],
    pace: earlier.pace * pace,
  };
}

/**
 * The whole question that a short message asks: it takes over what it leaves out from the question before and its
 * answer. Null for a message that is whole by itself.
 */
export function continued(earlier: Question, question: Question, today: string): Question | null {
  const { folded, subjects, subject, study } = question;
  const text = `${folded} `;
  const [{ kind }] = earlier.kinds as [KindOfQuestion];
  if (folded.split(' ').length > LONGEST) {
    return kind === 'plan' && question.busy.length ? planContinued(earlier, question) : null;
  }
  const [asked] = question.kinds as [KindOfQuestion];
  const both = `${earlier.folded} ${folded}`;

  const next = afterKind[kind]?.(earlier, question);
  if (next) return next;
  // Only another subject: "نه از شیمی باشه"
  if (subject && !question.rest.replace(unsaying, '').trim()) {
    return ofSubject.has(kind)
      ? { ...earlier, subjects, subject, folded: `${earlier.rest} ${folded}` }
      : { ...question, folded: both, kinds: [{ kind: 'subject', share: 1 }] };
  }
  // The day of the exam that was spoken of: "سه روز دیگه"
  const inDays = daysUntilNamed(`امتحان ${folded}`, today);
  if (inDays !== null && kind !== 'past-study' && !namesExam(folded) && namesExam(earlier.folded)) {
    return asked.share < SURE || asked.kind === kind ? { ...earlier, inDays } : null;
  }
  // "رکوردم چی", "سخت باشه"
  const isSame = asksSame.test(folded) || (asked.share < SURE && / باشه$/.test(folded));
  if (isSame && !subject && !study.spans.length) return { ...earlier, folded: both };
  if (subject) return null;
  // "کافیه؟" after an amount, "تا اون موقع میرسم؟" after an exam
  if (isAmount.has(kind) && judges.test(folded)) {
    return { ...question, kinds: [{ kind: 'how-much', share: 1 }], subject: earlier.subject };
  }
  if (namesExam(earlier.folded) && asksIfEnough(folded)) {
    return { ...earlier, kinds: [{ kind: 'plan', share: 1 }], folded: both };
  }
  if (byItself.has(asked.kind)) return null;

  const known = earlier.subject ?? earlier.subjectOfAnswer;
  const refers = refersBack.test(text);
  const isOpen =
    asked.share < 0.2 || goesOn.test(folded) || (takesSubject.has(asked.kind) && asked.share >= TELLING);
  if (known && (refers || (isOpen && !namesDay.test(text)))) {
    const isWhole = asked.share >= TELLING && ofSubject.has(asked.kind);
    const other = namesExam(earlier.folded) || (refers && kind === 'plan') ? 'plan' : 'subject';
    return {
      ...question,
      kinds: isWhole ? question.kinds : [{ kind: other, share: 1 }],
      ...{ subjects: [known], subject: known, folded: `${both} ${fold(known)}` },
    };
  }
  // "چجوری بسازم" asks for a place in the app, but only the question before says for which
  if (asked.kind === 'place' && isRest(question)) return { ...question, folded: both };
  if (!refers && asked.share >= TELLING) return null;
  const kinds = likelyKinds(both);
  const isSure = kinds[0]!.share > SURE;
  if (!refers && !isSure) return null;
  return { ...earlier, kinds: isSure ? kinds : earlier.kinds, folded: both };
}

/** The most or the least of what was spoken of, without a verb of its own. */
const seeksAmong = /^(?:و )?(?:کدوم\S*|چی|چه|از همه|بیشتر|کمتر) (?!.*(?:خوند|زدم|کردم))/;
const isRest = ({ folded }: Question) => /^(?:\S+ ?){1,2}$/.test(folded) || asksSame.test(folded);

/** "دیروز چی؟" asks for yesterday what the question before it has asked for another day. */
function pastContinued(earlier: Question, question: Question): Question | null {
  const { folded, subjects, subject, study } = question;
  if (/^(?:چقدر|چند (?:ساعت|دقیقه))(?: (?:بیشتر|کمتر|بهتر|بدتر))?$/.test(folded)) return earlier;
  if (/(?:^| )چند ?تا ?ش /.test(folded)) {
    const measure = study.measure === 'wrong' ? 'wrong' : 'share';
    return { ...earlier, study: { ...earlier.study, measure } };
  }
  const { spans, group } = earlier.study;
  // "از هدفم کمتر بوده؟"
  if (question.kinds[0]!.kind === 'goal' && !study.spans.length) {
    return { ...question, study: { ...study, spans } };
  }
  // "از عربی بیشتره؟"
  if (subject && earlier.subject && study.isCompared && !study.spans.length) {
    return {
      ...earlier,
      subjects: [earlier.subject, subject],
      study: { ...earlier.study, isCompared: true },
    };
  }
  // "کمترینش چی بود", "از همه کمتر چی": after an amount, subjects are meant
  const isExtreme = study.kind === 'most' || study.kind === 'least';
  if (isExtreme && (refersBack.test(`${folded} `) || seeksAmong.test(folded))) {
    const sought = earlier.study.kind === 'amount' ? (study.group ?? 'subject') : (group ?? study.group);
    return {
      ...earlier,
      ...(sought === 'subject' && { subjects: [], subject: null }),
      study: { ...study, group: sought, spans: study.spans.length ? study.spans : spans },
    };
  }
  if (!isRest(question) || !(study.spans.length || subject)) return null;
  return {
    ...question,
    kinds: earlier.kinds,
    ...(subject ? { subjects, subject } : { subjects: earlier.subjects, subject: earlier.subject }),
    study: { ...earlier.study, isCompared: false, ...(study.spans.length && { spans: study.spans }) },
  };
}
