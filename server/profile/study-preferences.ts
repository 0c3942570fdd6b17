import { studyPreferenceLimits as limits } from '#contract/rules/study-preferences';
import type { StudyPreferences } from '#contract/settings';
import type { Query } from '../core/database';

const usual: StudyPreferences = {
  pomodoroFocusMinutes: limits.pomodoroFocusMinutes.usual,
  pomodoroBreakMinutes: limits.pomodoroBreakMinutes.usual,
  dailyGoalMinutes: limits.dailyGoalMinutes.usual,
};

export async function studyPreferencesOf(sql: Query, userId: string): Promise<StudyPreferences> {
  const [kept = usual] = await sql<StudyPreferences[]>`
    select pomodoro_focus_minutes, pomodoro_break_minutes, daily_goal_minutes
    from profile.study_preferences where user_id = ${userId}`;
  return kept;
}

export async function saveStudyPreferences(sql: Query, userId: string, preferences: StudyPreferences) {
  await sql`
    insert into profile.study_preferences ${sql({ userId, ...preferences })}
    on conflict (user_id) do update set ${sql(preferences)}`;
  return preferences;
}
