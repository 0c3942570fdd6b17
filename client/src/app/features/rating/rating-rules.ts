import { toPersianDigits } from '#contract/rules/digits';
import { DAY_MS } from '#contract/rules/tehran-day';
import { isRatingStore } from '../store/store-page-service';

/** When a student knows the app well enough to judge it, and how often they may be asked to. */
export const ratingRules = {
  minActivities: 12,
  minDays: 2,
  minStudySeconds: 300,
  minRoomStaySeconds: 300,
  activityGapMs: 60_000,
  momentDelayMs: 2000,
  momentWindowMs: 20_000,
  snoozeMs: 7 * DAY_MS,
  maxShown: 3,
  maxTextLength: 500,
  feedbackUpToStars: 3,
};

/** Where a question disturbs nobody. */
const ratingPaths = [
  '/home',
  '/analytics',
  '/profile',
  '/leaderboard',
  '/planning',
  '/knowledge',
  '/search',
  '/calendar',
  '/tools',
];

/** What the device keeps of the prompts that came by themselves. */
export interface RatingPromptState {
  shownCount: number;
  /** Epoch ms. */
  lastShownAt: number;
  /** The user has been to the store's review page. */
  done: boolean;
}

export function parseRatingState(stored: unknown): RatingPromptState {
  const { shownCount, lastShownAt, done } = Object(stored) as Record<string, unknown>;
  const orZero = (value: unknown) =>
    typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : 0;
  return {
    shownCount: Math.floor(orZero(shownCount)),
    lastShownAt: orZero(lastShownAt),
    done: done === true,
  };
}

export interface Usage {
  activities: number;
  days: number;
}

/** Whether the student has done enough and not been asked too often, wherever they are just now. */
export function isRatingDue(state: RatingPromptState, { activities, days }: Usage, now: number): boolean {
  if (state.done || state.shownCount >= ratingRules.maxShown) return false;
  if (state.shownCount > 0 && now - state.lastShownAt < ratingRules.snoozeMs) return false;
  return activities >= ratingRules.minActivities && days >= ratingRules.minDays;
}

export interface RatingContext extends Usage {
  now: number;
  store: string | null;
  signedIn: boolean;
  online: boolean;
  busy: boolean;
  path: string;
  state: RatingPromptState;
  /** How long ago something went well. */
  momentAgeMs: number | null;
}

export function mayShowRatingPrompt(context: RatingContext): boolean {
  const { store, signedIn, online, busy, path, momentAgeMs } = context;
  if (!isRatingStore(store) || !signedIn || !online || busy) return false;
  if (!ratingPaths.includes(path.replace(/[?#].*/, ''))) return false;
  if (!isRatingDue(context.state, context, context.now)) return false;
  return momentAgeMs !== null && momentAgeMs <= ratingRules.momentWindowMs;
}

export const trimRatingComment = (text: string) => text.trim().slice(0, ratingRules.maxTextLength);

/** What the student has done with the app so far. */
export function ratingUsageLine(studyMinutes: number, activities: number): string {
  const minutes = Math.floor(studyMinutes);
  const done =
    minutes >= 120
      ? `${toPersianDigits(Math.floor(minutes / 60))} ساعت با کتاوو خواندی.`
      : minutes >= 1
        ? `${toPersianDigits(minutes)} دقیقه با کتاوو خواندی.`
        : `${toPersianDigits(Math.max(1, activities))} کار با کتاوو انجام دادی.`;
  return `${done} تجربه‌ات برای ما و بقیه دانش‌آموزها مهم است.`;
}
