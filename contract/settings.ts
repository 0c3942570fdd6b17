/*
 * Describes a user's settings as schemas and types, and the endpoints that read and replace them.
 * Limits and flag names come from the rules, so a change there reaches the schemas too.
 */
import * as z from 'zod';
import { openProfile, privacyFlags } from './rules/privacy';
import { studyPreferenceLimits as limits } from './rules/study-preferences';

/** Which kinds of events the user wants to be told about. */
export const NotificationPreferences = z.object({
  calendarReminder: z.boolean(),
  studyReminder: z.boolean(),
  followers: z.boolean(),
  leaderboard: z.boolean(),
  dailyRoom: z.boolean(),
});
export type NotificationPreferences = z.infer<typeof NotificationPreferences>;

/**
 * Both bounds are allowed: a focus block of 5 or 180 minutes passes, while 4, 181 and 25.5 fail.
 */
const minutes = ({ least, most }: { least: number; most: number }) =>
  z.int().min(least, 'این زمان خیلی کوتاه است.').max(most, 'این زمان خیلی بلند است.');

export const StudyPreferences = z.object({
  pomodoroFocusMinutes: minutes(limits.pomodoroFocusMinutes),
  pomodoroBreakMinutes: minutes(limits.pomodoroBreakMinutes),
  dailyGoalMinutes: minutes(limits.dailyGoalMinutes),
});
export type StudyPreferences = z.infer<typeof StudyPreferences>;

export type PrivacyFlags = typeof openProfile;
/**
 * A flag added to `openProfile` becomes required here as well. The cast restores the key names,
 * which `Object.fromEntries` loses.
 */
export const PrivacyFlags = z.object(
  Object.fromEntries(privacyFlags.map(flag => [flag, z.boolean()])) as Record<
    keyof PrivacyFlags,
    z.ZodBoolean
  >,
);

/**
 * The flags lie flat beside the two nested groups.
 */
export interface UserSettings extends PrivacyFlags {
  notifications: NotificationPreferences;
  study: StudyPreferences;
}

export interface SettingsEndpoints {
  'GET /identity/settings': { reply: UserSettings };
  'PUT /identity/preferences/notifications': {
    body: NotificationPreferences;
    reply: NotificationPreferences;
  };
  'PUT /identity/preferences/study': { body: StudyPreferences; reply: StudyPreferences };
}
