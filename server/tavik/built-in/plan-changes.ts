import { asksForTime } from './exam-plan';
import { asksWhetherRight } from './habits';
import { namesChapters } from './plan-days';
import type { Question } from './question';
import { weekdaysIn } from './question-day';
import { withParts } from './school-subjects';
import { holds } from './spoken-text';

const leavesOut = /(?:^| )(?:نباش|ن[ذز]ار|بردار|حذف|بدون|نمی ?خوا|دوس\S* ندار|بدم|کمتر|کمش|زیاده)/;
const addsMore = /(?:^| )(?:هم|(?:بیشتر|زیاد)ش?|اول|ب?[ذز]ار|اضافه)(?: |$)/;
/** "فقط ریاضی", "عصر کلاس زبان دارم" */
const addsNone = /(?:^| )(?:فقط|برا|واس|امتحان|کلاس)/;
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
    return but({ without: [...without, ...withParts(out)], besides: [...besides, ...instead] });
  }
  // "زیستم هم بذار توش", "ریاضیشو بیشتر کن", "دینی چی شد", "زیست هر روز باشه"
  const isForAll = !earlier.subjects.length;
  if (subjects.length && (addsMore.test(folded) || (isForAll && !busy.length && !addsNone.test(folded)))) {
    return isForAll
      ? but({ besides: [...besides, ...subjects] })
      : but({
          subjects: [...new Set([...earlier.subjects, ...subjects])],
          folded: `${earlier.folded} ${folded}`,
        });
  }
  // "دوشنبه ها کلاس زبان دارم", "عصر کلاس زبان دارم"
  if (subjects.length && !busy.length && !/ کلاس .*(?:دار|میا|میرس)/.test(` ${folded}`)) return null;
  // "پنج‌شنبه جمعه چی؟"
  const onlyOn = weekdaysIn(folded);
  if (onlyOn.length > 1 && !busy.length && !/ تا /.test(folded)) {
    return but({ onlyOn, planDay: null, timeOfDay });
  }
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
