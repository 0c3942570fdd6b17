// From the newest `StudyFacts`: where to go on, and how the last weeks went.
import { levelOf } from '#contract/rules/level';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { FACT_DAYS, type StudyFacts } from '../study-facts';
import { dueCards } from './card-answers';
import { ENOUGH_TESTS, isWeak, named, neglectedSubjects, share, testedSubjects } from './compared-subjects';
import { examPlan, findExams, isNear, lessonOn, minutesADay, subjectsOfExam } from './exam-plan';
import { mistakenTopics, recorded, subjectsToRevise } from './usual-study';
import { kindOf } from './labels';
import { timeText } from './plan-days';
import { findSubjects, type Question } from './question';
import { ALL_TIME } from './spans';
import { fold, holds } from './spoken-text';
import {
  agoText,
  bullets,
  dayPlus,
  daysBetween,
  dayText,
  fa,
  isInText,
  numbered,
  paragraphs,
  percentText,
  quote,
  table,
  untilText,
} from './words';

export const PERIOD = `در ${fa(FACT_DAYS)} روز گذشته`;

/**
 * Either sign is enough: the days cover only the last FACT_DAYS, so someone who studied before
 * that has no days but still has total minutes.
 */
export const hasStudied = ({ days, totalMinutes }: StudyFacts) => days.length > 0 || totalMinutes > 0;

export const noStudyYet =
  'هنوز مطالعه‌ای از تو ثبت نشده، پس عددی ندارم که از رویش جواب بدهم. یک جلسه با [زمان‌سنج](/activity) بخوان و دوباره بپرس.';

export function goalLine({ todayMinutes, dailyGoalMinutes }: StudyFacts): string {
  // Zero or less once the goal is met: 130 minutes against a goal of 120 gives -10, which leads to
  // the praise and not to a negative remainder.
  const left = dailyGoalMinutes - todayMinutes;
  if (!todayMinutes) {
    return `امروز هنوز مطالعه‌ای ثبت نکرده‌ای. هدفت **${formatMinutesText(dailyGoalMinutes)}** است.`;
  }
  return left > 0
    ? `امروز ${formatMinutesText(todayMinutes)} خوانده‌ای و تا هدف ${formatMinutesText(dailyGoalMinutes)}، **${formatMinutesText(left)}** مانده.`
    : `امروز ${formatMinutesText(todayMinutes)} خوانده‌ای و به هدف ${formatMinutesText(dailyGoalMinutes)} رسیده‌ای. آفرین!`;
}

/** Of the subjects that a question names, the one that has waited longest. */
function choice({ subjects }: Question, facts: StudyFacts): string {
  const lastDayOf = (name: string) =>
    facts.subjects.find(({ subjectName }) => subjectName === name)?.lastDay ?? '';
  // Sorted as a copy, because sort works in place and the question is still used elsewhere. Days
  // are compared as text, so they must be written in a form whose text order is the order of
  // dates.
  const [first, ...others] = [...subjects].sort((one, other) => (lastDayOf(one) < lastDayOf(other) ? -1 : 1));
  // There has to be a first subject: whatNow comes here only for a question that names at least
  // one.
  const last = lastDayOf(first!);
  const reason = last
    ? `آخرین بار ${agoText(daysBetween(last, facts.today))} خوانده‌ای‌اش`
    : 'هنوز از آن چیزی ثبت نکرده‌ای';
  return paragraphs(
    `**${first}**؛ ${reason}.${others.length ? ` بعدش ${others.join(' و ')}.` : ''}`,
    '۲۵ دقیقه یک بخش را بخوان، پنج دقیقه استراحت کن و بعد چند سؤال از همان حل کن.',
    goalLine(facts),
  );
}

const isForTomorrow = holds('فردا');

interface Task {
  text: string;
  /** Of the time that there is, compared with the others; 0 for cards, which take a few minutes. */
  weight: number;
}
/** In minutes. */
const SHORTEST_PART = 30;
/**
 * In minutes, too. It keeps a large pile of due cards from using up the time for the other tasks.
 */
const LONGEST_WITH_CARDS = 15;

/** As many of the tasks as so much time is enough for, each with its part of it. */
function timed(tasks: Task[], minutes: number, due: number): string[] {
  // One task for each full half hour, but at least one: 100 minutes leave room for three, 20
  // minutes still for one. Cards have no weight and are handled apart.
  const chosen = tasks
    .filter(({ weight }) => weight)
    .slice(0, Math.max(1, Math.floor(minutes / SHORTEST_PART)));
  // In less than half an hour cards are left out, unless they are all there is to do.
  const hasCards = tasks.some(({ weight }) => !weight) && (minutes >= SHORTEST_PART || !chosen.length);
  // Five minutes for every ten cards begun, up to the limit: 12 due cards get 10 minutes, 45 would
  // get 25 and are held at 15.
  const withCards = hasCards ? Math.min(LONGEST_WITH_CARDS, 5 * Math.ceil(due / 10)) : 0;
  const sum = chosen.reduce((total, { weight }) => total + weight, 0);
  return tasks.flatMap(task => {
    // What the cards leave is divided by weight. With 100 minutes, 12 due cards and weights 3, 2
    // and 1, the remaining 90 minutes become 45, 30 and 15. A weighted task that was not chosen
    // gets 0, and with none chosen the division by sum is never reached.
    const part = chosen.includes(task)
      ? ((minutes - withCards) * task.weight) / sum
      : task.weight
        ? 0
        : withCards;
    // A part of 0 drops its task, while the rest keep their order. Smaller parts than five minutes
    // are told as five.
    return part ? [`**${timeText(Math.max(5, part))}:** ${task.text}`] : [];
  });
}

/** As if there were nothing of these subjects. */
const withoutSubjects = (names: string[], facts: StudyFacts): StudyFacts => ({
  ...facts,
  subjects: facts.subjects.filter(({ subjectName }) => !names.includes(subjectName)),
  todos: facts.todos.filter(
    ({ title }) => !findSubjects(fold(title), names).some(name => names.includes(name)),
  ),
  events: facts.events.filter(event => !subjectsOfExam(event, facts).some(name => names.includes(name))),
});

export function whatNow(question: Question, all: StudyFacts): string {
  const { without = [] } = question;
  const lesson = lessonOn(question, all);
  if (lesson) return lesson;
  const facts = withoutSubjects(without, all);
  // A question that is itself about what to do now needs just one named subject to get a choice;
  // any other kind needs two.
  if (question.subjects.length > (kindOf(question.label) === 'what-now' ? 0 : 1)) {
    return choice(question, facts);
  }
  const { planDay, pace, suggestion } = question;
  const isOtherDay = planDay !== null && (planDay > 1 || pace > 1);
  // Whoever wants another suggestion goes on instead, since that one is picked from the tasks
  // gathered below.
  if (isOtherDay && suggestion === undefined) return examPlan(question, facts);
  const { todos, events, today } = facts;
  const toRevise = subjectsToRevise(facts).filter(name => !without.includes(name));
  const tasks: Task[] = [];
  const add = (text: string, weight = 1) => tasks.push({ text, weight });
  const pressing = todos.filter(({ dueDate }) => dueDate && dueDate <= today);
  for (const { title, dueDate } of pressing.slice(0, 2)) {
    const late = daysBetween(dueDate!, today);
    add(`${quote(title)}: ${late ? `${fa(late)} روز از موعدش گذشته.` : 'موعدش امروز است.'}`);
  }
  const exams = events.filter(event => event.isExam && isNear(event, today)).slice(0, 2);
  for (const [i, { title, day }] of exams.entries()) {
    // The nearer the front, the larger the share of the time: the first exam weighs 3 and the
    // second 2, against 1 for an ordinary task.
    add(`آماده‌شدن برای ${quote(title)}، که ${isInText(daysBetween(today, day))}.`, 3 - i);
  }
  const soon = todos.find(({ dueDate }) => dueDate && dueDate > today && dueDate <= dayPlus(today, 7));
  if (soon) add(`${quote(soon.title)}: تا موعدش ${fa(daysBetween(today, soon.dueDate!))} روز مانده.`);
  // Subjects that an exam task already covers are kept out of the two tasks that follow, so that
  // no subject is advised twice.
  const examined = exams.flatMap(exam => subjectsOfExam(exam, facts));
  const neglected = neglectedSubjects(facts).find(({ name }) => !examined.includes(name));
  if (neglected) add(`${neglected.name}: ${fa(neglected.days)} روز است سراغش نرفته‌ای.`);
  const [weak] = testedSubjects(facts);
  if (weak && isWeak(weak) && ![neglected?.name, ...examined].includes(weak.subjectName)) {
    add(`تست ${weak.subjectName}: ${PERIOD} فقط ${percentText(share(weak))} تست‌هایش را درست زده‌ای.`);
  }
  const byLastDay = [...named(facts)].sort((one, other) => (one.lastDay < other.lastDay ? -1 : 1));
  const [next] = byLastDay;
  const due = dueCards(facts);
  // Cards should not be the only thing to do, so the subject that has waited longest goes before
  // them when nothing else was found.
  if (due && !tasks.length && next) {
    add(`${next.subjectName}: آخرین بار ${agoText(daysBetween(next.lastDay, today))} خوانده‌ای‌اش.`);
  }
  // Added last and with weight 0, which is how timed recognises the cards.
  if (due) add(`مرور ${fa(due)} [فلش‌کارت](/knowledge) که نوبتشان رسیده.`, 0);
  if (question.isTimeOnly && (!tasks.length || question.suggestion !== undefined)) {
    return paragraphs('۲۵ دقیقه بخوان، پنج دقیقه استراحت کن و یک بار دیگر ادامه بده.', goalLine(facts));
  }
  if (question.suggestion !== undefined) {
    const subjects = next ? byLastDay.map(({ subjectName }) => subjectName) : toRevise;
    // Who only asks again hears no other one.
    const place = question.suggestion > 0 && !question.isRefused ? 0 : question.suggestion;
    // A negative place counts from the end, so a suggestion of -1 picks the last task. A place
    // past the end finds nothing and leads to the sentence that there is no other suggestion.
    const other = tasks.length ? tasks.at(place)?.text : subjects.at(place);
    return other
      ? paragraphs('پس این یکی:', bullets([other]), 'با ده دقیقه شروع کن؛ اگر سخت نبود، ادامه بده.')
      : 'پیشنهاد دیگری ندارم. هر درسی را که امروز راحت‌تری بخوان؛ آن هم حساب است.';
  }
  if (tasks.length) {
    const isTomorrow = isForTomorrow(question.folded);
    const opening = `${isTomorrow ? 'فردا ' : ''}به این ترتیب پیش برو:`;
    // Time that the question states comes first, and a daily time is worked out only for whoever
    // asks just about time. Null means that the tasks are listed without times.
    const minutes = question.minutes ?? (question.isTimeOnly ? minutesADay(question, facts) : null);
    if (minutes !== null) {
      return paragraphs(opening, numbered(timed(tasks, minutes, due)));
    }
    const goal = isTomorrow && `فردا هدفت **${formatMinutesText(facts.dailyGoalMinutes)}** است.`;
    return paragraphs(opening, numbered(tasks.slice(0, 5).map(({ text }) => text)), goal || goalLine(facts));
  }
  const asksForPlan = planDay || question.minutes !== null || kindOf(question.label) === 'plan';
  if (asksForPlan && toRevise.length) {
    // No task was found by now, so a plan is built from the subjects to revise. A question that
    // names no day gets the plan for day 0.
    return examPlan({ ...question, planDay: planDay ?? 0 }, facts);
  }
  if (hasStudied(facts)) {
    const suggestion = next
      ? `با **${next.subjectName}** شروع کن؛ آخرین بار ${agoText(daysBetween(next.lastDay, today))} خوانده‌ای‌اش.`
      : 'با درسی شروع کن که از همه سخت‌تر است.';
    return paragraphs(`کار عقب‌افتاده‌ای نداری. ${suggestion}`, goalLine(facts));
  }
  const [first = 'سخت‌ترین درس امروز', second] = toRevise;
  return paragraphs(
    `هنوز مطالعه‌ای از تو ثبت نشده، پس این یک توصیه‌ی کلی است: با **${first}** شروع کن، ۲۵ دقیقه، بدون گوشی.${second ? ` بعد از ده دقیقه استراحت، **${second}**.` : ''}`,
    'اگر با [زمان‌سنج](/activity) بخوانی، از فردا از روی مطالعه‌ی خودت می‌گویم.',
  );
}

/**
 * A day without study has no entry and counts as 0. The offset is in days from today, so -1 is
 * yesterday.
 */
const minutesOn = ({ days, today }: StudyFacts, offset: number) =>
  days.find(({ day }) => day === dayPlus(today, offset))?.minutes ?? 0;

export function totals(_: Question, facts: StudyFacts): string {
  // Total minutes alone are enough to pass, so the list of days can still be empty afterwards.
  // That is why the average further down checks for it before dividing.
  if (!hasStudied(facts)) return noStudyYet;
  const month = facts.days.reduce((sum, { minutes }) => sum + minutes, 0);
  // The answer presents these five as the ones with the most time, which holds only while the
  // subjects come ordered by minutes.
  const top = facts.subjects.filter(({ minutes }) => minutes > 0).slice(0, 5);
  return paragraphs(
    `امروز **${formatMinutesText(facts.todayMinutes)}** و این هفته **${formatMinutesText(facts.weekMinutes)}** درس خوانده‌ای.`,
    table(
      ['بازه', 'مطالعه'],
      [
        ['دیروز', formatMinutesText(minutesOn(facts, -1))],
        [`${fa(FACT_DAYS)} روز گذشته`, formatMinutesText(month)],
        ['از اول', formatMinutesText(facts.totalMinutes)],
      ],
    ),
    facts.days.length > 0 &&
      `${PERIOD} ${fa(facts.days.length)} روز درس خوانده‌ای، هر روزِ مطالعه به‌طور میانگین ${formatMinutesText(Math.round(month / facts.days.length))}.`,
    `سطحت الان ${fa(facts.level)} است.`,
    top.length > 0 && `بیشترین وقتت به این‌ها رسیده:`,
    top.length > 0 &&
      bullets(top.map(({ subjectName, minutes }) => `${subjectName}: ${formatMinutesText(minutes)}`)),
  );
}

export const itHappens = 'طبیعی است و برای همه پیش می‌آید.';
const wantsMotivation = holds('انگیز');
export function encouragement({ folded }: Question, facts: StudyFacts): string {
  const { days, streak: inARow, weekMinutes } = facts;
  return paragraphs(
    itHappens,
    days.length > 0 &&
      `${PERIOD} ${fa(days.length)} روز درس خوانده‌ای${weekMinutes ? `، این هفته ${formatMinutesText(weekMinutes)}` : ''}${inARow > 1 ? ` و ${fa(inARow)} روز پشت سر هم` : ''}. این را خودت ساخته‌ای.`,
    wantsMotivation(folded)
      ? '**توصیه‌ی کلی:** انگیزه بیشتر وقت‌ها بعد از شروع می‌آید، نه پیش از آن. بنویس برای چه درس می‌خوانی و بگذارش جلوی چشمت، بعد فقط ده دقیقه با ساده‌ترین کار امروز شروع کن. هر شب یک چیز را که یاد گرفته‌ای یادداشت کن تا پیشرفتت را ببینی.'
      : '**توصیه‌ی کلی:** اگر خسته‌ای، اول کمی استراحت کن: غذا بخور، راه برو یا بخواب. بعد فقط ده دقیقه با ساده‌ترین کار امروز شروع کن؛ اگر باز هم نخواستی، برای امروز بس است. اگر این حال چند هفته ماند، با کسی که به او اعتماد داری حرف بزن.',
  );
}

export function level({ isAskedOn }: Question, { level: now, xp }: StudyFacts): string {
  // A point stands for a minute of study, so the same number is told both as points and as a
  // length of time.
  const { xpToNextLevel: missing } = levelOf(xp);
  if (isAskedOn) {
    return `**${fa(missing)} امتیاز** مانده تا سطح ${fa(now + 1)}، یعنی ${formatMinutesText(missing)} مطالعه با [زمان‌سنج](/activity).`;
  }
  return paragraphs(
    `سطحت الان ${fa(now)} است، با **${fa(xp)} امتیاز**. تا سطح ${fa(now + 1)}، **${fa(missing)} امتیاز** مانده.`,
    `هر دقیقه مطالعه با [زمان‌سنج](/activity) یک امتیاز دارد، پس ${formatMinutesText(missing)} مطالعه لازم است.`,
  );
}

/** The longest run of days with study. */
async function longestStreak({ history, today, streak: now }: StudyFacts): Promise<number> {
  const rows = await history.days(ALL_TIME(today));
  // A day counts from one full minute on, as streakRules tells the student.
  const studied = new Set(rows.filter(({ seconds }) => seconds >= 60).map(({ day }) => day));
  // Starting from the current streak keeps the result from ever being shorter than the one running
  // now.
  let longest = now;
  for (const day of studied) {
    // Only the first day of a run is counted from, so each run is walked once. With study on days
    // 3, 4, 5 and 9, days 4 and 5 are skipped, day 3 gives 3 and day 9 gives 1.
    if (studied.has(dayPlus(day, -1))) continue;
    let length = 1;
    while (studied.has(dayPlus(day, length))) length++;
    longest = Math.max(longest, length);
  }
  return longest;
}

export async function longestRun(_: Question, facts: StudyFacts): Promise<string> {
  if (!hasStudied(facts)) return noStudyYet;
  const now = facts.streak ? `الان ${fa(facts.streak)} روز است` : 'الان زنجیره‌ای نداری';
  return `بلندترین زنجیره‌ات **${fa(await longestStreak(facts))} روز** پشت سر هم بوده. ${now}.`;
}

export function streak(_: Question, { streak: days, todayMinutes, today: now }: StudyFacts): string {
  if (!days) return 'الان زنجیره‌ای نداری. امروز حتی چند دقیقه بخوانی، زنجیره‌ی تازه‌ات شروع می‌شود.';
  const today = todayMinutes
    ? 'سهم امروزت هم حساب شده.'
    : 'امروز هنوز چیزی ثبت نکرده‌ای؛ تا نیمه‌شب وقت داری.';
  // The first day of the streak. For 3 days with study today the offset is -2; without study today
  // the streak ended yesterday and the offset is -3.
  const start = dayPlus(now, (todayMinutes ? 1 : 0) - days);
  return `**${fa(days)} روز** پشت سر هم درس خوانده‌ای، از ${dayText(start)}. ${today}`;
}

export const streakRules = (question: Question, facts: StudyFacts) =>
  paragraphs(
    'هر روزی که دست‌کم یک دقیقه مطالعه ثبت کنی، جمعه‌ها هم، به زنجیره اضافه می‌شود. یک روز کامل که نخوانی، از اول شروع می‌شود؛ نمی‌شود نگهش داشت.',
    'اگر روزی را خوانده‌ای ولی ثبت نشده، در [مطالعه](/activity) دستی واردش کن؛ زنجیره‌ات دوباره حساب می‌شود.',
    !question.isAskedOn && streak(question, facts),
  );

/** "فردا دو ساعت وقت دارم" asks how to spend them, "برای فردا برنامه بده" for a plan. */
export function plan(question: Question, facts: StudyFacts): string {
  const { planDay, planDays, minutes, subject, before } = question;
  // Tomorrow belongs here only with a stated time, because that asks how to spend it. A question
  // that continues an earlier plan stays with the plan.
  const isOfToday = !before && (planDay === 0 || (planDay === 1 && minutes !== null));
  const isNow = isOfToday && planDays === null && !subject;
  const text = lessonOn(question, facts) ?? (isNow ? whatNow(question, facts) : examPlan(question, facts));
  // The earlier plan is made again from the same facts and compared as text. If the change made no
  // difference, the student hears that the plan stands and does not read it twice. Asking for
  // another suggestion skips this.
  return before && !question.suggestion && text === examPlan({ ...before, before }, facts)
    ? 'برنامه‌ات با این هم جور است، پس همان می‌ماند.'
    : text;
}

export function sittings({ sittings: { count, averageMinutes, longestMinutes } }: StudyFacts): string {
  if (!count) return noStudyYet;
  return `${PERIOD} ${fa(count)} جلسه داشته‌ای. هر جلسه به‌طور میانگین **${formatMinutesText(averageMinutes)}** بوده و بلندترینش ${formatMinutesText(longestMinutes)}.`;
}

export function mistakes({ subject }: Question, facts: StudyFacts): string {
  const { mistakes: all } = facts;
  // An entry belongs to the subject if its own subject contains that name, so longer names match
  // too, while the test results below need the exact name.
  const found = subject ? all.filter(mistake => mistake.subject.includes(subject)) : all;
  const tested = testedSubjects(facts);
  const worst = subject ? tested.find(({ subjectName }) => subjectName === subject) : tested[0];
  const wrong =
    worst &&
    `${PERIOD} ${percentText(1 - share(worst))} تست‌های **${worst.subjectName}** را غلط زده‌ای${subject ? '' : '، بیشتر از درس‌های دیگر'}.`;
  if (!found.length) {
    return paragraphs(
      wrong,
      `${subject ? `از ${subject} ` : ''}اشتباهی ثبت نکرده‌ای. هر تستی را که غلط زدی در دفتر اشتباهات [کارگاه](/tools) بنویس تا الگویش را پیدا کنیم.`,
    );
  }
  const counts = new Map<string, number>();
  for (const mistake of found) counts.set(mistake.subject, (counts.get(mistake.subject) ?? 0) + 1);
  // One subject is singled out only if it leads clearly: counts of 4, 2 and 1 name the first, 3
  // and 3 name none. With a single subject the count is compared with the number of all mistakes,
  // which it cannot exceed, so nothing is said.
  const [most, next] = [...counts].sort(([, one], [, other]) => other - one);
  return paragraphs(
    wrong,
    most &&
      most[1] > (next?.[1] ?? found.length) &&
      `از ${fa(found.length)} اشتباه آخرِ دفترت، ${fa(most[1])} تا از ${quote(most[0])} است. از همان شروع کن.`,
    'آخرین‌ها:',
    bullets(
      found.slice(0, 6).map(each => {
        return `${quote(each.subject)}، ${quote(each.topic)}${each.note ? `: ${quote(each.note)}` : ''}`;
      }),
    ),
  );
}

const asksHowMany = holds('درصد', 'چند', 'چقدر', 'تعداد');

export function tests({ folded }: Question, facts: StudyFacts): string {
  const tested = facts.subjects
    .filter(subject => subject.tests > 0)
    .sort((one, other) => share(one) - share(other));
  if (!tested.length) {
    return `${PERIOD} تستی ثبت نکرده‌ای. وقتی فعالیت ثبت می‌کنی، تعداد تست و درست‌ها را هم بنویس.`;
  }
  // Sums both fields over the same subjects. Each has at least one test, so the number solved is
  // above 0 and can be divided by.
  const [solved, correct] = (['tests', 'correctTests'] as const).map(key =>
    tested.reduce((sum, each) => sum + each[key], 0),
  ) as [number, number];
  const telling = testedSubjects(facts);
  const [weakest, strongest] = [telling[0], telling.at(-1)];
  // A lone subject is both weakest and strongest, and equal shares show no difference; in both
  // cases the answer says that a comparison is not possible yet.
  const differ = weakest && strongest && share(weakest) < share(strongest);
  return paragraphs(
    asksHowMany(folded) &&
      `${PERIOD} **${fa(solved)} تست** زده‌ای، روزی حدود ${fa(Math.round(solved / FACT_DAYS))} تا، و ${fa(correct)} تا، یعنی **${percentText(correct / solved)}** آن‌ها، درست بوده.`,
    differ
      ? `${PERIOD} از تست‌های **${strongest.subjectName}** بیشترین سهم را درست زده‌ای (${percentText(share(strongest))}) و از **${weakest.subjectName}** کمترین را (${percentText(share(weakest))})، پس جای بهترشدن آنجا بیشتر است.`
      : `از این تست‌ها هنوز پیدا نیست کدام درس ضعیف‌تر است: برای مقایسه، از هر درس دست‌کم ${fa(ENOUGH_TESTS)} تست لازم است.`,
    table(
      ['درس', 'تست', 'درست'],
      tested.map(each => [each.subjectName, fa(each.tests), percentText(share(each))]),
    ),
  );
}

const asksWhatNext = holds('بخونم', 'چکار کنم', 'از کجا');

const wentWell =
  /(?:^| )(?:(?:20|19|18|17|بیست|نوزده|هجده|هفده|قبول|اول|عالی|موفق) (?:شدم|گرفتم|دادم|شد|بود)|ترکوندم|رفت بالا)/;
/**
 * The lookahead keeps "خوب نبود" from being read as "خوب بود", so a bad exam still reaches the
 * consoling answer.
 */
const isOver = /(?:^| )(?:تموم|خوب(?! ن)|بدک? نبود|اسون)/;

/** What happened in an exam is not kept, but the next one is known. */
export const itIsSad = 'ناراحت‌کننده است، ولی پیش می‌آید:';
export function pastExam(question: Question, facts: StudyFacts): string {
  const { folded, subject } = question;
  if (/ (?:کی|چه روزی) بود/.test(folded)) return 'امتحان‌های گذشته‌ات را در [تقویم](/calendar) می‌بینی.';
  if (wentWell.test(folded)) return 'آفرین! این نتیجه‌ی زحمت خودت است.';
  // An exam of the named subject is preferred. Without a subject, or with none found for it, the
  // first exam among the events is used.
  const next = (subject && findExams(question, facts)[0]) || facts.events.find(({ isExam }) => isExam);
  // Someone who asks what to study next without naming a subject gets the full advice of whatNow;
  // others hear of the next exam, if there is one.
  const nextStep =
    asksWhatNext(folded) && !subject
      ? whatNow(question, facts)
      : next && `امتحان بعدی‌ات ${quote(next.title)} است: ${untilText(daysBetween(facts.today, next.day))}.`;
  if (isOver.test(folded)) return paragraphs('خسته نباشی! حالا کمی استراحت کن.', nextStep);
  const topics = subject && mistakenTopics(facts, [subject]);
  return paragraphs(
    `${itIsSad} یک نمره همه‌چیز را نشان نمی‌دهد و تا امتحان بعدی جبران می‌شود. برگه‌ات را ببین، پیدا کن کدام مبحث بیشترین نمره را از تو کم کرد، و هفته‌ای دو سه بار نیم ساعت همان را بخوان. غلط‌هایت را هم در دفتر اشتباهات [کارگاه](/tools) بنویس.`,
    subject && hasStudied(facts) && recorded(subject, facts),
    topics && `این اشتباه‌ها را هم در ${subject} ثبت کرده‌ای: ${topics}.`,
    nextStep,
  );
}
