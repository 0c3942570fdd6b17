import type { TavikChatTurn } from '#contract/tavik';
import type { StudyFacts } from '../study-facts';
import { classifierFrom, type Guess } from './classifier';
import { namesExam } from './exam-plan';
import { asksForUnit, closestFormulas } from './formulas';
import { knownAfter } from './known-before';
import { kindOf, ofKind, shareOf, wantedOf } from './labels';
import { feelingsIn, isMostlySad } from './message-kind';
import { methods } from './methods';
import type { Wanted } from './own-answers';
import { findSubjects, type Question } from './question';
import { daysUntilNamed } from './question-day';
import { planContinued } from './plan-changes';
import { hasOwnWords, secondWords } from './second-words';
import { withOthers } from './second-words/people';
import { ALL_TIME, daysBefore, isRunning } from './spans';
import { withParts } from './school-subjects';
import { fold, holds } from './spoken-text';
import { comparedSpans, compares } from './study-progress';
import { topicTipIn } from './subject-answers';
import { isOwn, type QuestionKind } from './topics';

/** Their answers are tips. */
export const givesTip = (label: string) => tipKinds.has(kindOf(label)) || tips.has(wantedOf(label));
const tipKinds = new Set(['advice', 'motivation']);
const tips = new Set<string | undefined>([
  ...(['session-advice', 'when-to-study', 'careless', 'fewer-mistakes', 'test-speed'] satisfies Wanted[]),
]);
/** Their answers may single out a subject. */
const namesSubject = new Set<string>(['exam-days', 'mistakes', 'tests', 'past-study']);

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
  question.subject !== null || answer?.role !== 'assistant' || !namesSubject.has(kindOf(question.label))
    ? question
    : { ...question, subjectOfAnswer: subjectIn(answer.content, facts) };

type Continue = (earlier: Question, question: Question) => Question | null;

/** What is to be explained is answered with a formula, where there is one. */
const isFormula = (kind: string) => kind === 'formula' || kind === 'teach';

/** What a short message asks after a formula: "۷۲ چی", or "هندسی چی" after the sum of an arithmetic sequence. */
function formulaAfter(earlier: string, folded: string): string | undefined {
  const number = /^\d+(?= چی$|$)/.exec(folded)?.[0];
  if (number && /\d/.test(earlier)) return earlier.replace(/\d+/, number);
  const [next] =
    folded.split(' ').length <= 4 && !asksForUnit(folded) ? closestFormulas(folded, earlier) : [];
  return next && fold(`فرمول ${next.name}`);
}

/** What a message changes of a question of that kind. */
const sameKind: Partial<Record<string, Continue>> = {
  // "مساحتش چی", "واحدش چیه", and after "واحد فشار چیه" also "فرمولش چیه"
  formula: (earlier, question) => {
    const { folded } = question;
    const about = (asked: string) => ({ ...earlier, suggestion: undefined, folded: asked });
    if (asksForUnit(folded)) return about(`${folded} ${earlier.folded}`);
    if (/^فرمولا?ش/.test(folded)) return about(`${folded} ${earlier.folded.replace(/واحد|یکا/, '')}`);
    return isRest(question) ? about(`فرمول ${folded}`) : null;
  },
  plan: planContinued,
};

const aDay = holds('روزی', 'در روز');
/** A text that is less likely than that, compared with all of its kind, is none that is meant. */
const LIKELY = 0.2;

/** The likeliest label of a kind, or the next one after it; only the kind where none is likely enough. */
function likeliest(kind: QuestionKind, guesses: readonly Guess[], after = ''): string {
  const own = ofKind(kind, guesses);
  const found = own[own.findIndex(({ label }) => label === after) + 1];
  return found && found.share >= LIKELY * shareOf(own) ? found.label : kind;
}

/** They say more to whoever names a part of the subject, or the numbers. */
const saysMore = new Set<string | undefined>([
  ...Object.keys(methods),
  ...['percentage-of-tests', 'how-average-is-made'],
]);
const isMethod = (label: string) => (wantedOf(label) ?? '') in methods;
/** A text that was just said is of no use again. */
const isNew = (label: string, earlier: Question) =>
  label !== earlier.label || !/^(?:advice|place) /.test(label) || saysMore.has(wantedOf(label));

/** The same words, but surely with that meaning. */
const meaning = (question: Question, label: string): Question => ({
  ...question,
  label,
  guesses: [{ label, share: 1 }, ...question.guesses.filter(guess => guess.label !== label)],
});

/** What else there is to say to a question, for whom its answer was of no use. */
export function another(question: Question): Question {
  const { label, guesses } = question;
  const kind = kindOf(label);
  if (kind === 'place') return question;
  if (kind === 'advice') return { ...question, label: likeliest(kind, guesses, label) };
  return givesTip(label)
    ? meaning(question, likeliest('advice', guesses))
    : { ...question, before: question, suggestion: (question.suggestion ?? 0) + 1 };
}

/** "یه چیز دیگه بگو", "فیزیک دوس ندارم یه چیز دیگه بگو" */
function refused(earlier: Question, { subjects }: Question): Question {
  const without = [...(earlier.without ?? []), ...withParts(subjects)];
  return { ...another(earlier), ...(subjects.length > 0 && { suggestion: 0, without }), isRefused: true };
}

/**
 * Of a message that goes on from the question before it: what is wanted. "نشد" and "یه چیز دیگه بگو" want another
 * answer, "ریاضی چی؟" wants the same. `tools/coach/follow-ups/` holds examples.
 */
const classify = classifierFrom('./follow-ups.weights');
const meaningsOf = (earlier: Question, { words, guesses }: Question) =>
  classify(words, knownAfter(earlier.label, words, guesses)).filter(({ label }) => isNew(label, earlier));

/** Whether a message goes on from the question before it. */
const readLeaning = classifierFrom('./leaning.weights');
export const leansOn = (earlier: Question, { words, guesses }: Question) =>
  readLeaning(words, knownAfter(earlier.label, words, guesses))[0]!.label === 'leans';

/** What may be said to whoever seems to ask on about an answer, and would hear that again. */
export function askedOn(earlier: Question, question: Question): string[] {
  const [{ label }] = ofKind('more', meaningsOf(earlier, question)) as [Guess];
  return secondWords(earlier.label, wantedOf(label)!, question.subject);
}

/** Whoever asks on like that about a subject may hear how its topic is studied. */
const wantsWay = new Set(['how', 'tells', 'hard', 'failing']);

const onlyNames = /^(?: |و|پس|فردا|برا\S*|واس\S*)*$/;

/**
 * The whole question that a message asks: what it leaves out is taken from the question before and its answer. Null for
 * a message that is whole by itself.
 */
export function continued(earlier: Question, question: Question, today: string): Question | null {
  if (!leansOn(earlier, question)) return null;
  const { folded, subjects } = question;
  const kind = kindOf(earlier.label);
  // Whoever turns from study to what weighs on them is heard first.
  const turnsToSorrow = question.label === 'sorrow' && !((wantedOf(earlier.label) ?? kind) in withOthers);
  if (turnsToSorrow && isMostlySad(feelingsIn(folded))) return null;
  const formula = isFormula(kind) && formulaAfter(earlier.folded, folded);
  if (formula) return meaning({ ...earlier, suggestion: undefined, folded: formula }, 'formula');
  // "منطق تاریخ عربی و ریاضی" after exams, "واسه فردا عربی و ریاضی" after homework
  const isOfExams = namesExam(earlier.folded);
  // "سه روز دیگه", "فردا عربی پس‌فردا دینی"
  const inDays = isOfExams ? daysUntilNamed(`امتحان ${folded}`, today) : null;
  if (subjects.length > 1 && onlyNames.test(question.rest) && (isOfExams || question.planDay)) {
    const asked = isOfExams
      ? { ...earlier, inDays: inDays ?? earlier.inDays, folded: `${earlier.folded} ${folded}` }
      : { ...question, folded: `${folded} دارم` };
    return meaning({ ...asked, subjects, subject: subjects[0]! }, 'plan');
  }
  const meanings = meaningsOf(earlier, question);
  const [{ label: best, share }] = meanings as [Guess];
  if (best === 'another' || kindOf(best) === 'more') {
    // "مثلثات رو نمیفهمم", "از کجاش شروع کنم"
    const isOfTopic = best === 'more which' && isMethod(earlier.label) && topicTipIn(earlier.folded);
    const asked = isOfTopic ? 'how' : (wantedOf(best) ?? best);
    // "معلممون بد درس میده" says by itself what it is about.
    if (!hasOwnWords(earlier.label, asked) && question.guesses[0]!.share > share) return null;
    if (kind === 'what-now' && asked === 'hard') return { ...earlier, suggestion: -1 };
    const tip = isMethod(earlier.label) && wantsWay.has(asked) ? topicTipIn(folded) : undefined;
    const said = [...(tip ? [tip] : []), ...secondWords(earlier.label, asked, question.subject)];
    if (said.length) return { ...earlier, secondWords: said };
    if (best === 'another') return refused(earlier, question);
  }
  const meant = kindOf(best) === 'more' ? 'advice' : best;
  // "هنوز هیچیشو نخوندم"
  if (kind === 'plan' && meant === 'come-back' && !subjects.length) {
    return { ...earlier, before: earlier, planDay: 0 };
  }
  // "چند ساعت براش بذارم"
  if (kind === 'what-now' && meant === 'how-much' && !aDay(folded) && !subjects.length) {
    return { ...earlier, isTimeOnly: true };
  }
  // "۲ ساعت زیست خوندم", "بعدش چی بخونم"
  const isDone = earlier.label === 'greeting studied' && meant === 'what-now';
  // Whoever names another time asks about all subjects again, unless one was asked about.
  const ofAnswer = question.spans.length ? null : earlier.subjectOfAnswer;
  const known = isDone ? [] : earlier.subject ? earlier.subjects : [ofAnswer ?? []].flat();
  if (meant === 'same' || isOwn(meant)) return ownContinued(earlier, question, { known, meant, today });
  const about = subjects.length ? subjects : known;
  const whole = { subjects: about, subject: about[0] ?? null };
  const isText = ['advice', 'place', 'greeting'].includes(kindOf(meant));
  if ((meant === kind || (meant === 'formula' && isFormula(kind))) && !isText) {
    const same = sameKind[meant]?.(earlier, question) ?? {
      ...earlier,
      ...whole,
      isAskedOn: true,
      inDays: inDays ?? earlier.inDays,
      planDay: question.planDay ?? earlier.planDay,
      minutes: question.minutes ?? earlier.minutes,
      folded: `${subjects.length ? earlier.rest : earlier.folded} ${folded}`,
    };
    return meaning(same, meant);
  }
  // A text that the message by itself names more surely is meant.
  const [text] = [...meanings, ...question.guesses]
    .filter(({ label, share }) => kindOf(label) === kindOf(meant) && wantedOf(label) && share >= LIKELY)
    .filter(({ label }) => isNew(label, earlier))
    .sort((one, other) => other.share - one.share);
  return {
    ...meaning(question, isText && text ? text.label : meant),
    ...whole,
    without: isDone ? earlier.subjects : undefined,
    inDays,
    planDay: question.planDay ?? earlier.planDay,
    spans: question.spans.length ? question.spans : earlier.spans,
    // "لگاریتم رو نمیفهمم", "یه مثال بزن"
    folded: `${meant === 'teach' ? earlier.folded : about.map(fold).join(' ')} ${folded}`.trim(),
  };
}

const isRest = ({ folded }: Question) => /^(?:\S+ ?){1,2}$/.test(folded) || asksSame.test(folded);

/** They are about all subjects. */
const seeksSubject = new Set<Wanted>([
  ...(['subjects', 'most-subject', 'least-subject', 'neglected', 'not-studied'] as const),
  ...(['best-tests', 'weak-tests'] as const),
]);

const opposites: Wanted[][] = [
  ['most-subject', 'least-subject'],
  ['best-tests', 'weak-tests'],
  ...['day', 'week', 'month', 'weekday'].map(unit => [`best-${unit}`, `worst-${unit}`] as Wanted[]),
];
/** After "بیشترین وقتم برا کدوم درس بود", "کمترین چی" asks for a subject, too. */
function ofSameSort(earlier: Wanted, wanted: Wanted, { folded }: Question): Wanted {
  const pair = opposites.find(each => each.includes(earlier));
  const side = opposites.findIndex(each => each.includes(wanted));
  if (!pair || side < 0 || /(?:^| )(?:روز|هفته|ماه|درس)/.test(folded)) return wanted;
  return pair[opposites[side]!.indexOf(wanted)]!;
}

/** Two of these are compared as they are: "میانگین این ماهم" and then "از ماه پیش بیشتره؟" */
const comparable = new Set<Wanted>([
  ...(['day-average', 'week-average', 'study-days', 'sessions', 'longest-session'] as const),
  ...(['tests', 'tests-right', 'tests-wrong'] as const),
]);

/** It is still about the exam that was spoken of, or about tests. */
function matterOf({ label, folded }: Question): string {
  if (namesExam(folded)) return folded;
  return kindOf(label) === 'tests' ? 'تست' : '';
}

const untilNow = /^(?:\S+ )?تا (?:الان|حالا)/;

/** "دیروز چی؟" asks for yesterday what the question before it has asked for another day. */
function ownContinued(
  earlier: Question,
  question: Question,
  { known, meant, today }: { known: string[]; meant: string; today: string },
): Question {
  const [before, wanted] = [earlier.label, meant].map(label => wantedOf(label) as Wanted) as [Wanted, Wanted];
  const isCompared = wanted === 'compared' || wanted === 'compared-tests';
  const isSame = meant === 'same' || (isCompared && comparable.has(before));
  const opposite = isSame ? before : ofSameSort(before, wanted, question);
  // "از هفته قبل بهتر بودم؟" speaks of this week, too.
  const spoken = earlier.label.endsWith('progress')
    ? comparedSpans(earlier.spans, compares(earlier.folded), today)
    : earlier.spans;
  const [first] = spoken;
  const spans = question.spans.map(span => {
    // After "هدف این هفته", "تا الان" is since its first day
    const isUntilNow = span.name === ALL_TIME(today).name && untilNow.test(question.folded);
    if (first && isRunning(first) && isUntilNow) return first;
    // After "هفته پیش", "هفته قبلش" is the one before
    return span.name === first?.name && / قبل/.test(question.folded) ? daysBefore(span) : span;
  });
  // After a question about one day, the best of all is meant.
  const isWider = first?.from !== first?.to || !/^(?:best|worst)-/.test(opposite);
  const named = isCompared && known.length === 1 ? [...known, ...question.subjects] : question.subjects;
  const subjects = question.subject
    ? named
    : !isWider || (seeksSubject.has(opposite) && !isSame)
      ? []
      : known;
  const asked = opposite === wanted ? meant : `${kindOf(earlier.label)} ${opposite}`;
  return {
    ...meaning(question, isSame ? earlier.label : asked),
    ...{ subjects, subject: subjects[0] ?? null, isAskedOn: true },
    spans: isCompared ? [...spoken, ...spans] : spans.length || !isWider ? spans : spoken,
    folded: `${matterOf(earlier)} ${question.folded}`.trim(),
  };
}
