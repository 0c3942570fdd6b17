import * as z from 'zod';
import { textSizeLimits } from './rules/text-size';

/** How the app looks for one user, on all devices. */
export const AppearancePreferences = z.object({
  themeId: z.string().regex(/^[a-z-]{1,40}$/, 'این پوسته شناخته نشد.'),
  themeMode: z.enum(['light', 'dark', 'system'], 'این حالت شناخته نشد.'),
  fontScale: z
    .int('اندازه متن عددی درست است.')
    .min(textSizeLimits.least, 'این اندازه متن خیلی کوچک است.')
    .max(textSizeLimits.most, 'این اندازه متن خیلی بزرگ است.'),
  reduceMotion: z.boolean(),
});
export type AppearancePreferences = z.infer<typeof AppearancePreferences>;

export interface AppearanceEndpoints {
  /** Null until something has been chosen. */
  'GET /identity/preferences': { reply: AppearancePreferences | null };
  'PUT /identity/preferences': { body: AppearancePreferences; reply: AppearancePreferences };
}
