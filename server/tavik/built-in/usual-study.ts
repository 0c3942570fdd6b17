import { formatMinutesText } from '#contract/rules/minutes-text';
import { FACT_DAYS, type StudyFacts } from '../study-facts';
import { share } from './compared-subjects';
import { isSubject } from './question';
import { subjectsAtSchool } from './school-subjects';
import { fold, nameIn } from './spoken-text';
import { fa, percentText, quote } from './words';

/** The usual minutes of a day with study, in steps of five; null where there is too little to tell. */
export function usualMinutes({ days }: StudyFacts): number | null {
  if (days.length < 3) return null;
  const sum = days.reduce((total, { minutes }) => total + minutes, 0);
  return Math.max(15, 5 * Math.round(sum / days.length / 5));
}

export function usualText(facts: StudyFacts): string {
  const usual = usualMinutes(facts);
  const goal = `هدفت ${formatMinutesText(facts.dailyGoalMinutes)} است.`;
  return usual === null
    ? goal
    : `روزهایی که درس می‌خوانی معمولاً **${formatMinutesText(usual)}** می‌خوانی و ${goal}`;
}

/** Whether it is enough, by the student's own goal. */
export function verdict(facts: StudyFacts): string | null {
  const usual = usualMinutes(facts);
  const said = (usual ?? 0) < facts.dailyGoalMinutes ? 'هنوز از هدفت عقبی' : 'خوب پیش می‌روی';
  return usual === null ? null : `${said}: ${usualText(facts)}`;
}

/** Who has recorded fewer has others, too. */
const USUAL_SUBJECTS = 3;
/** Weak and neglected subjects come first, then those of school where few were studied. */
export function subjectsToRevise(facts: StudyFacts): string[] {
  const score = ({ tests, correctTests }: StudyFacts['subjects'][number]) =>
    tests >= 5 ? correctTests / tests : 0.7;
  const studied = facts.subjects
    .filter(({ subjectName }) => isSubject(subjectName))
    .sort((one, other) => score(one) - score(other) || (one.lastDay < other.lastDay ? -1 : 1))
    .map(({ subjectName }) => subjectName);
  const others = studied.length < USUAL_SUBJECTS ? subjectsAtSchool(facts) : [];
  return [...studied, ...others.filter(name => !studied.some(own => nameIn(name)(fold(own))))];
}

/** The last three, as text: a topic that was written down again and again stands there once. */
export function mistakenTopics({ mistakes }: StudyFacts, subjects: string[]): string {
  const own = mistakes.filter(({ subject }) => subjects.some(name => subject.includes(name)));
  return [...new Set(own.map(({ topic }) => quote(topic)))].slice(0, 3).join('، ');
}

/** What is recorded of a subject. */
export function recorded(name: string, { subjects }: StudyFacts): string | false {
  const found = subjects.find(({ subjectName }) => subjectName === name);
  if (!found?.minutes) return false;
  const tests = found.tests > 0 && `، و ${percentText(share(found))} از ${fa(found.tests)} تستت درست بوده`;
  return `در ${fa(FACT_DAYS)} روز گذشته **${formatMinutesText(found.minutes)}** ${name} خوانده‌ای${tests || ''}.`;
}
