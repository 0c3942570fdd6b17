/*
 * Writes the answers about a subject, about marks, tests and fields of study, and about coming
 * back after a break. adviceFor is the main path: it fetches a ready text, lets small helpers
 * reckon an answer from the message, and otherwise adds tips, an exam plan or subjectProgress to
 * the text. A helper that can't tell returns false, and adviceFor then goes on without it.
 * comeBack is separate, but also uses subjectProgress when a subject is named. The lookups built
 * from lists of names are made once, on loading.
 */
import { formatMinutesText } from '#contract/rules/minutes-text';
import { gradeNames } from '#contract/rules/school';
import type { StudyFacts } from '../study-facts';
import { advice, noAdvice } from './advice';
import { hasStudied, PERIOD, tests, whatNow } from './fact-answers';
import { NEGLECTED_DAYS } from './compared-subjects';
import { examPlan, findExams, isEntranceExam } from './exam-plan';
import { mistakenTopics, recorded, subjectsToRevise, usualMinutes } from './usual-study';
import { wantedOf } from './labels';
import type { Question } from './question';
import { firstTopics, methods, topicTips } from './methods';
import { readyAnswer } from './ready-answers';
import { FIRST_WITH_TRACKS, isInEntranceExam, LAST_YEAR, subjectsAtSchool } from './school-subjects';
import { holds, nameIn } from './spoken-text';
import { universityFields, universityWords } from './university-fields';
import { agoText, daysBetween, fa, numbered, paragraphs, percentText } from './words';

/**
 * Without a subject the answer is about tests in general; a subject that isn't in the facts gets
 * an invitation to begin.
 */
export function subjectProgress(question: Question, facts: StudyFacts): string {
  const { subject } = question;
  const found = facts.subjects.find(({ subjectName }) => subjectName === subject);
  if (!found) {
    return subject
      ? `هنوز مطالعه‌ای با نام ${subject} ثبت نکرده‌ای. یک جلسه‌ی کوتاه بخوان تا از روی عددهای خودت کمکت کنم.`
      : tests(question, facts);
  }
  const waited = daysBetween(found.lastDay, facts.today);
  const topics = mistakenTopics(facts, [found.subjectName]);
  // A subject can be in the facts with no minutes in the period. recorded then gives false, and
  // the sentence that it wasn't studied takes its place.
  return paragraphs(
    `${recorded(found.subjectName, facts) || `${PERIOD} ${found.subjectName} نخوانده‌ای.`} آخرین بار ${agoText(waited)} بود.`,
    topics && `این اشتباه‌ها را در آن ثبت کرده‌ای: ${topics}.`,
    waited >= NEGLECTED_DAYS &&
      `برای برگشتن، امروز ${formatMinutesText(30)} فقط خلاصه‌ها و تست‌های آخرین مبحثی را که خوانده بودی مرور کن؛ مبحث تازه بماند برای جلسه‌ی بعد.`,
  );
}

const ways = Object.values(methods);
const firstTopicsOf = new Map<string | null, string>(Object.entries(firstTopics));
/**
 * adviceFor recognises these by their full text. A ready answer that is changed or joined with
 * another before it gets there no longer matches, and goes out without tip, plan or progress.
 */
const ofSubject = [...ways, ...firstTopicsOf.values(), advice['weak-basis'], advice['disliked-subject']];
const tips = topicTips.map(([names, tip]) => ({ finders: names.map(nameIn), tip }));
export const topicTipIn = (folded: string) =>
  tips.find(({ finders }) => finders.some(find => find(folded)))?.tip;

/** "۲۰ تا سوال ۱۲ درست ۴ غلط چند درصده", "از ۲۰ تا ۱۲ تا غلط" */
function percentageOf(folded: string): string | false {
  // Gives the first number that fits, or 0 if none does. "\d" matches only the digits 0 to 9, so
  // Persian digits must have been folded before.
  const count = (named: string) => Number(new RegExp(named).exec(folded)?.[1] ?? 0);
  const all = count('(\\d+) (?:تا )?(?:سوال|تست)') || count('از (\\d+)') || count('(\\d+) تا (?=\\d)');
  const wrong = count('(\\d+) (?:تا )?غلط');
  // If no number of right answers is found, all that aren't wrong count as right: 12 wrong of 20
  // leaves 8 right, so (8 - 12 / 3) / 20 is 20% with negative marking and 8 / 20 is 40% without.
  // More wrong than the total makes this negative, and the check below then refuses to answer.
  const right = count('(\\d+) (?:تا )?درست') || all - wrong;
  return (
    all > 0 &&
    right >= 0 &&
    right + wrong <= all &&
    `${fa(right)} درست و ${fa(wrong)} غلط از ${fa(all)} سؤال: **${percentText((right - wrong / 3) / all)}** با نمره‌ی منفی و ${percentText(right / all)} بدون آن.`
  );
}

/**
 * School marks end at 20, so larger numbers in the message, such as a score of 5800, are left out.
 */
const marksIn = (folded: string) => (folded.match(/\b\d+\b/g) ?? []).map(Number).filter(mark => mark <= 20);

/** "۱۸ و ۱۹ و ۱۷" */
function averageOf(folded: string): string | false {
  const marks = marksIn(folded);
  const sum = marks.reduce((total, mark) => total + mark, 0);
  // One mark alone has no average. The result is rounded to two decimals: 18, 19 and 19 give 5600
  // / 3, rounded to 1867, so 18.67.
  return (
    marks.length > 1 &&
    `میانگین این ${fa(marks.length)} نمره **${fa(Math.round((100 * sum) / marks.length) / 100)}** است، اگر واحدهایشان یکی باشد.`
  );
}

/** "معدلم ۱۶ شده بده؟" */
function judgedAverage(folded: string): string | false {
  const [mark] = marksIn(folded);
  // Compared with undefined, since a mark of 0 is falsy but still has to be judged.
  if (mark === undefined) return false;
  if (mark >= 17) return `${fa(mark)} خوب است، آفرین.`;
  return mark >= 14
    ? `${fa(mark)} بد نیست، و جا برای بهترشدن دارد.`
    : `${fa(mark)} کم است، ولی جبران می‌شود.`;
}

/** "ترازم ۵۸۰۰ شده خوبه؟" */
function judgedScore(folded: string): string | false {
  // Takes four digits from 3000 up that aren't part of a longer number, so a year such as 1403 is
  // passed over.
  const [score] = folded.match(/(?<!\d)[3-9]\d{3}(?!\d)/) ?? [];
  if (!score) return false;
  // Both 4800 and 5300 still count as near the average; 5800 is above it.
  const rank = Number(score) < 4800 ? 'پایین‌تر از' : Number(score) <= 5300 ? 'نزدیک' : 'بالاتر از';
  return `${fa(Number(score))} در بیشتر آزمون‌ها ${rank} میانگین است.`;
}

/**
 * The track has to follow one of these words directly, because "ریاضی" alone may be the subject.
 * "دهم" also matches the end of "یازدهم" and "دوازدهم".
 */
const trackNamed = /(?:دهم|رشته|کنکور)\S* (ریاضی|تجربی|انسانی|معارف|هنر|فنی)/;

/** "یازدهم ریاضی چه درسایی داره", "دهم فلسفه داریم؟" */
function lessonsOfYear({ folded, subject }: Question, facts: StudyFacts): string | false {
  const track = trackNamed.exec(folded)?.[1] ?? facts.track;
  // findIndex gives -1 when no year is named, so this becomes 0, and the next line falls back to
  // the student's own year, then to the last one.
  const named = gradeNames.slice(0, LAST_YEAR).findIndex(name => nameIn(name)(folded)) + 1;
  const year = named || facts.schoolYear || LAST_YEAR;
  const ofTrack = track && year >= FIRST_WITH_TRACKS ? ` در رشته‌ی ${track}` : '';
  if (!subject) {
    const subjects = subjectsAtSchool({ schoolYear: year, track });
    return (
      /(?:^| )درس/.test(folded) &&
      `درس‌های اصلی ${gradeNames[year - 1]}${ofTrack}: ${subjects.join('، ')}. چند درس کوچک‌تر هم هست که گاهی عوض می‌شود.`
    );
  }
  // With a track only the years that have tracks are searched; otherwise all years from the first.
  const [first, last] = ofTrack ? [FIRST_WITH_TRACKS, LAST_YEAR] : [1, LAST_YEAR];
  const years = Array.from({ length: last - first + 1 }, (_, i) => first + i).filter(schoolYear =>
    subjectsAtSchool({ schoolYear, track }).includes(subject),
  );
  // Yes or no is said only if a year was named and the question offers no choice: "یا" and "کدوم"
  // rule it out, but "یا نه" doesn't.
  const isSo =
    named > 0 && !/(?:^| )(?:یا(?! نه)|کدوم)/.test(folded) && (years.includes(named) ? 'بله؛ ' : 'نه؛ ');
  const names = years.map(each => gradeNames[each - 1]).join(' و ');
  return years.length > 0 && `${isSo || ''}${subject}${ofTrack} درس پایه‌ی ${names} است.`;
}

/** "زمین شناسی تو کنکور هست؟", but of no other track than the student's own */
const examined = ({ folded, subjects: [subject, ...others] }: Question, { track }: StudyFacts) =>
  subject !== undefined &&
  !others.length &&
  track !== null &&
  `${track} ${subject}`.includes(trackNamed.exec(folded)?.[1] ?? '') &&
  (isInEntranceExam(subject, track)
    ? `بله، ${subject} در کنکور ${track} سؤال دارد؛ به اندازه‌ی ضریبش برایش وقت بگذار. تعداد سؤال‌ها در دفترچه‌ی کنکور همان سال است.`
    : `نه، ${subject} در کنکور ${track} سؤال ندارد؛ ولی کنارش نگذار، چون نمره‌ی نهایی‌اش در رتبه‌ات حساب می‌شود.`);
/**
 * Labels for which examined is tried. It needs exactly one subject and a known track. A track word
 * in the message may also be the subject itself: a "تجربی" student who asks about "ریاضی" in
 * "کنکور ریاضی" still gets an answer for their own track.
 */
const asksIfExamined = /^advice (?:books-of-the-exam|general-subjects|exam-subjects)$/;

/** "فلسفه یازدهم سخته؟" */
function hardness({ subjects, guesses }: Question): string | false {
  // The first guess that names a method of study decides, even if likelier guesses before it name
  // none.
  const method = guesses.map(({ label }) => wantedOf(label) ?? '').find(wanted => wanted in methods);
  return (
    subjects.length === 1 &&
    method !== undefined &&
    paragraphs('برای هر کسی فرق دارد، ولی با روش درست راه می‌افتد.', methods[method as keyof typeof methods])
  );
}

const namesSchoolExam = holds('امتحان', 'نهایی', 'نوبت');
const forSchoolExam =
  'برای امتحان مدرسه و نهایی، متن و تمرین‌های خود کتاب از همه مهم‌ترند. آخرش سه تا پنج نمونه‌سؤال سال‌های قبل را با زمان بنویس، با جواب کامل و کلمه‌های کتاب.';

const findable = (texts: typeof universityFields) =>
  texts.map(([names, said]) => ({ finders: names.map(nameIn), said }));
const fields = findable(universityFields);
const words = findable(universityWords);
/** "جز پزشکی" isn't about medicine, nor "حقوقش" or "حقوق معلما چقدره" about law. */
const notMeant =
  /(?:^| )(?:جز|غیر(?: از)?) (?:دند[وا]ن )?\S+|حقوق(?:ش\S*|(?= \S+ (?:چقد|چند|خوب|کم|زیاد|بالا)))/g;
/** At most two, as in "کامپیوتر یا برق" */
function named(texts: typeof fields, folded: string): string {
  let rest = folded.replace(notMeant, ' ');
  // What is found is cut out of the text, so a later entry can't match the same words again.
  // Entries are therefore tried in list order, and the two kept are the first in the list, not in
  // the message.
  const found = texts.filter(({ finders }) => {
    const place = finders.map(find => find(rest)).find(Boolean);
    if (place) rest = rest.slice(0, place.from) + rest.slice(place.to);
    return place;
  });
  return found
    .slice(0, 2)
    .map(({ said }) => said)
    .join(' ');
}
const isAboutField =
  /^advice (?:about-a-field|choice-of-field|far-goal|fields-for-jobs|finding-a-goal|job-market)$/;

const isAboutUniversity = /^advice (?:universities|without-entrance-exam|ranking-of-choices|finals)$/;

/** How a subject is studied comes with a plan for its exam, or else with how it goes so far. */
export function adviceFor(question: Question, facts: StudyFacts): string {
  const { subject, label, folded } = question;
  const begin = label === 'advice weak-basis' && firstTopicsOf.get(subject);
  const found = begin || readyAnswer(question, facts);
  // 'any-other' is one of the ways, so this fallback still gets tips, exam plan and progress
  // below.
  const text = found === noAdvice && subject ? methods['any-other'] : found;
  const reckoned =
    (label === 'advice percentage-of-tests' && percentageOf(folded)) ||
    (label === 'advice how-average-is-made' && averageOf(folded)) ||
    (label === 'advice lessons-of-the-year' && lessonsOfYear(question, facts)) ||
    (label === 'advice harder-subject' && hardness(question)) ||
    (asksIfExamined.test(label) && examined(question, facts));
  if (reckoned) return reckoned;
  if (label === 'advice good-average') return paragraphs(judgedAverage(folded), text);
  if (label === 'advice scaled-score') return paragraphs(judgedScore(folded), text);
  if (isAboutField.test(label)) return paragraphs(named(fields, folded), text);
  if (isAboutUniversity.test(label)) return paragraphs(named(words, folded), text);
  if (!ofSubject.includes(text)) return text;
  const tip = topicTipIn(folded);
  const isWay = ways.includes(text);
  // A tip for the topic replaces a general way of studying, but follows the other texts, such as
  // the first topics for a weak basis.
  const way = paragraphs(
    tip && isWay ? tip : paragraphs(text, tip),
    isWay && namesSchoolExam(folded) && !isEntranceExam(folded) && forSchoolExam,
  );
  if (!subject) return way;
  const isStudied = facts.subjects.some(({ subjectName }) => subjectName === subject);
  return paragraphs(
    way,
    findExams(question, facts).length
      ? examPlan(question, facts)
      : isStudied && subjectProgress(question, facts),
  );
}

const bitByBit =
  'لازم نیست یک‌جا جبرانش کنی: هر روز یک چیز جامانده را کنار درس همان روز بخوان، اول آنچه به امتحانت نزدیک‌تر است.';

/** After days without any study, or without that of a subject. */
export function comeBack(question: Question, facts: StudyFacts): string {
  if (question.subject) {
    return paragraphs(
      `برای جبران ${question.subjects.join(' و ')}، این هفته سه بار و هر بار ۳۰ دقیقه بخوان: اول خلاصه‌ها و تست‌های آخرین مبحثت، بعد مبحث تازه.`,
      hasStudied(facts) && subjectProgress(question, facts),
    );
  }
  // A further request gets other advice than the first. whatNow receives a suggestion of 0 here,
  // not the count that led to this branch.
  if (question.isAskedOn || question.suggestion) {
    return paragraphs(
      'اگر بیشتر روزها عقب می‌مانی، برنامه‌ات زیادی پر است: هر روز یک کار کمتر بنویس و یک روز هفته را برای جبران خالی بگذار.',
      whatNow({ ...question, suggestion: 0 }, facts),
    );
  }
  if (!hasStudied(facts)) return paragraphs(bitByBit, whatNow(question, facts));
  // Relies on facts.days being in order of date, with the latest at the end.
  const last = facts.days.at(-1) ?? null;
  const away = last && daysBetween(last.day, facts.today);
  // 0 means today and is a valid value, hence the explicit comparison with null.
  if (last && away !== null && away <= 1) {
    return paragraphs(
      bitByBit,
      `${away ? 'دیروز' : 'امروز'} ${formatMinutesText(last.minutes)} مطالعه ثبت کرده‌ای؛ از همان‌جا ادامه بده.`,
      whatNow(question, facts),
    );
  }
  // The way back has three steps: at most 30 minutes, then about half the usual time in steps of
  // five but at least 15, then the usual time. With 90 usual minutes that is 30, 45 and 90.
  const usual = usualMinutes(facts) ?? facts.dailyGoalMinutes;
  const subject = subjectsToRevise(facts)[0];
  return paragraphs(
    away === null
      ? `${PERIOD} مطالعه‌ای ثبت نکرده‌ای.`
      : `آخرین مطالعه‌ی ثبت‌شده‌ات **${agoText(away)}** بود. لازم نیست یک‌جا جبرانش کنی؛ آرام برگرد:`,
    numbered([
      `**امروز ${formatMinutesText(Math.min(30, usual))}:** فقط مرور${subject ? ` ${subject}` : ''}، بدون مبحث تازه.`,
      `**فردا ${formatMinutesText(Math.max(15, 5 * Math.round(usual / 10)))}:** یک مبحث تازه و چند تست از همان.`,
      `**از پس‌فردا ${formatMinutesText(usual)}:** همان برنامه‌ی همیشگی‌ات.`,
    ]),
    'کارهای عقب‌افتاده را هم یکی‌یکی انجام بده، نه همه را در یک روز.',
  );
}
