import * as z from 'zod';
import { NotificationType } from './notifications';

/** What browser tests can make the server do; see `controls` in server/subsystem.ts. */

/** Sets the server's clock, or moves it on; it runs on from there. */
export const ClockChange = z.object({
  at: z.iso.datetime().optional(),
  /** In ms. */
  by: z.number().default(0),
});
export type ClockChange = z.input<typeof ClockChange>;

export const Maintenance = z.object({ enabled: z.boolean(), message: z.string().nullish() });
export type Maintenance = z.input<typeof Maintenance>;

/** A flag by its name in the configuration: `leaderboard`, `rooms.voice`. */
export const Feature = z.object({ name: z.string(), enabled: z.boolean() });
export type Feature = z.input<typeof Feature>;

/** What the app wears from a moment on; no theme: what the calendar says. */
export const SeasonChoice = z.object({
  theme: z.enum(['spring', 'summer', 'autumn', 'winter']).nullable(),
  /** From now on, in ms. */
  after: z.number().nonnegative().default(0),
});
export type SeasonChoice = z.input<typeof SeasonChoice>;

/** What a user's devices lose: the session, or only the access tokens, which they then renew. */
export const Revocation = z.object({ phone: z.string(), what: z.enum(['session', 'access token']) });
export type Revocation = z.input<typeof Revocation>;

/** Something that happens to a user; see notify(). */
export const NewNotification = z.object({
  phone: z.string(),
  type: NotificationType,
  title: z.string(),
  body: z.string().optional(),
  actionUrl: z.string().optional(),
});
export type NewNotification = z.input<typeof NewNotification>;

export const Fault = z.object({
  /** Below /api/v1. */
  path: z.string().startsWith('/'),
  method: z.string().optional(),
  /** How many requests it meets. */
  times: z.number().int().positive().default(1),
  delay: z.number().int().nonnegative().max(60_000).default(0),
  /** What is answered in place of the real reply; 0 cuts the connection without an answer. */
  status: z.number().int().optional(),
  errorCode: z.string().default('System.Test'),
  message: z.string().default('این درخواست برای آزمایش رد شد.'),
  headers: z.record(z.string(), z.string()).default({}),
});
export type Fault = z.input<typeof Fault>;
