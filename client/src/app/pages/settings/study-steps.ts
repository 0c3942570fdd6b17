import { clamp } from '#contract/rules/clamp';
import type { StudyPreferences } from '#contract/settings';
import { studyPreferenceLimits } from '#contract/rules/study-preferences';

export type StudyKind = 'focus' | 'break' | 'goal';

const fields = {
  focus: 'pomodoroFocusMinutes',
  break: 'pomodoroBreakMinutes',
  goal: 'dailyGoalMinutes',
} as const satisfies Record<StudyKind, keyof StudyPreferences>;

export const studyField = (kind: StudyKind) => fields[kind];

/** The preferences after a step of so many minutes, or null where nothing changes. */
export function afterStep(study: StudyPreferences, kind: StudyKind, delta: number): StudyPreferences | null {
  const field = fields[kind];
  const { least, most } = studyPreferenceLimits[field];
  const value = clamp(study[field] + delta, least, most);
  return value === study[field] ? null : { ...study, [field]: value };
}
