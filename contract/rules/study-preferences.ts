/** How long a student may let a block of focus, a break and a day's study goal be, in minutes. */
export const studyPreferenceLimits = {
  pomodoroFocusMinutes: { least: 5, most: 180, usual: 25 },
  pomodoroBreakMinutes: { least: 1, most: 60, usual: 5 },
  dailyGoalMinutes: { least: 15, most: 1440, usual: 180 },
} as const;
