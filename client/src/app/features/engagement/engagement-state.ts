import { ratingRules } from '../rating/rating-rules';

export const engagementKinds = ['study', 'goal', 'task', 'room', 'knowledge'] as const;
export type EngagementKind = (typeof engagementKinds)[number];

export interface EngagementState {
  /** Activities of all kinds. */
  count: number;
  /** On which days there was any, the oldest first. */
  days: string[];
  /** When each kind was last recorded (epoch ms). */
  last: Partial<Record<EngagementKind, number>>;
}

const MAX_DAYS = 60;

/** The device's own day. */
export function engagementDayKey(now: number): string {
  const date = new Date(now);
  return `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`;
}

/** The state with one more activity, or null when one of its kind has only just been. */
export function recorded(state: EngagementState, kind: EngagementKind, now: number): EngagementState | null {
  if (now - (state.last[kind] ?? 0) < ratingRules.activityGapMs) return null;
  const today = engagementDayKey(now);
  const days = state.days.includes(today) ? state.days : [...state.days, today].slice(-MAX_DAYS);
  return { count: state.count + 1, days, last: { ...state.last, [kind]: now } };
}

/** Mends what is wrong in a stored state. Throws when it is no JSON. */
export function parseEngagement(text: string | null): EngagementState {
  const stored = (text ? JSON.parse(text) : null) as Partial<Record<keyof EngagementState, unknown>> | null;
  const { count, days, last } = stored && typeof stored === 'object' ? stored : {};
  const times = Object.entries(last ?? {}).filter(
    ([kind, time]) => engagementKinds.includes(kind as EngagementKind) && Number.isFinite(time),
  );
  return {
    count: typeof count === 'number' && count >= 0 && Number.isFinite(count) ? Math.floor(count) : 0,
    days: Array.isArray(days) ? days.filter(day => typeof day === 'string').slice(-MAX_DAYS) : [],
    last: Object.fromEntries(times),
  };
}
