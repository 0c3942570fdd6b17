import { activityLabels, NO_SUBJECT } from '#contract/rules/activity';
import { clockText, toPersianDigits } from '#contract/rules/digits';
import { tehranDayKey } from '#contract/rules/tehran-day';
import type { Activity, StudySession } from '#contract/study';
import { toNonNegativeInt } from '#app/shared/persian/numbers';

export interface TodayRow {
  id: string;
  title: string;
  /** Empty where no length is known. */
  duration: string;
  /** When it began, by this device's clock. Empty where that isn't known. */
  timeLabel: string;
  minutes: number;
  /** One of the day's activities, not a session that the server timed. */
  manual: boolean;
}

/** What was studied today, the newest first. Sessions may be older ones, activities are today's. */
export function mergeToday(sessions: StudySession[], activities: Activity[], now = new Date()): TodayRow[] {
  const today = tehranDayKey(now);
  const rows = [
    ...sessions.filter(({ startedAt }) => dayOf(startedAt) === today).map(fromSession),
    ...activities.map(fromActivity),
  ];
  return rows.sort((a, b) => b.start - a.start).map(({ row }) => row);
}

function fromSession({ id, subjectName, startedAt, durationSeconds }: StudySession) {
  const minutes = toNonNegativeInt(durationSeconds / 60);
  return {
    start: startOf(startedAt),
    row: {
      id,
      title: subjectName ?? NO_SUBJECT,
      duration: durationSeconds ? minutesText(minutes) : '',
      timeLabel: timeLabel(startedAt),
      minutes,
      manual: false,
    },
  };
}

function fromActivity({ id, subjectName, activityType, durationMinutes, startedAt }: Activity) {
  return {
    start: startOf(startedAt),
    row: {
      id,
      title: subjectName ?? activityLabels[activityType] ?? NO_SUBJECT,
      duration: minutesText(durationMinutes),
      timeLabel: timeLabel(startedAt),
      minutes: toNonNegativeInt(durationMinutes),
      manual: true,
    },
  };
}

const minutesText = (minutes: number) => `${toPersianDigits(minutes)} دقیقه`;

/** In epoch milliseconds, 0 where it isn't known. */
const startOf = (startedAt?: string) => (startedAt && Date.parse(startedAt)) || 0;

function dayOf(startedAt: string): string | null {
  const start = startOf(startedAt);
  return start ? tehranDayKey(new Date(start)) : null;
}

function timeLabel(startedAt?: string): string {
  const start = startOf(startedAt);
  if (!start) return '';
  const date = new Date(start);
  return toPersianDigits(clockText(date.getHours(), date.getMinutes()));
}
