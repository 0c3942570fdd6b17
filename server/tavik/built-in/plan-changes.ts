import { asksForTime } from './exam-plan';
import { asksWhetherRight } from './habits';
import { namesChapters } from './plan-days';
import type { Question } from './question';
import { holds } from './spoken-text';

const leavesOut = /(?:^| )(?:نباش|ن[ذز]ار|بردار|حذف|بدون|نمی ?خوا)/;
const addsMore = /(?:^| )(?:هم|(?:بیشتر|زیاد)ش?|اول)(?: |$)/;
const asksForFirstDay = holds('از کجا', 'از کدوم', 'اول');

/** The same plan, but for what a message says of it; null for a message that says nothing of it. */
export function planContinued(earlier: Question, question: Question): Question | null {
  const { planDays, minutes, busy, pace, timeOfDay, folded, subjects } = question;
  const { without = [], besides = [] } = earlier;
  const but = (changes: Partial<Question>): Question => {
    return { ...earlier, suggestion: undefined, before: earlier, ...changes };
  };
  // "۳ درس اولشه", "فصل ۱ رو بلدم"
  if (namesChapters(folded)) return but({ folded: `${earlier.folded} ${folded}` });
  // "شیمی نباشه", "فیزیکو حذف کن جاش زیست بذار"
  if (subjects.length && leavesOut.test(folded)) {
    const instead = / جا/.test(folded) ? subjects.slice(1) : [];
    const out = subjects.filter(name => !instead.includes(name));
    return but({ without: [...without, ...out], besides: [...besides, ...instead] });
  }
  // "زیستم هم بذار توش", "ریاضیشو بیشتر کن"
  if (subjects.length && addsMore.test(folded)) {
    return earlier.subjects.length
      ? but({
          subjects: [...new Set([...earlier.subjects, ...subjects])],
          folded: `${earlier.folded} ${folded}`,
        })
      : but({ besides: [...besides, ...subjects] });
  }
  // "دوشنبه ها کلاس زبان دارم"
  if (subjects.length && !busy.length) return null;
  // "روزی چند ساعت می‌شه", "زیاد نیست؟"
  if (asksForTime(folded) || (pace === 1 && asksWhetherRight.test(folded))) {
    return { ...earlier, isTimeOnly: true };
  }
  const planDay = question.planDay ?? (asksForFirstDay(folded) ? 0 : null);
  if ((planDays ?? planDay ?? minutes ?? timeOfDay) === null && !busy.length && pace === 1) return null;
  return but({
    planDays: planDays ?? earlier.planDays,
    planDay: planDays === null && !busy.length ? (planDay ?? earlier.planDay) : null,
    minutes: minutes ?? earlier.minutes,
    busy: [...earlier.busy, ...busy],
    timeOfDay: timeOfDay ?? earlier.timeOfDay,
    // A named time says how long the days are, whatever was said before.
    pace: minutes === null ? earlier.pace * pace : pace,
  });
}
