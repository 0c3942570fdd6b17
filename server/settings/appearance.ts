import type { AppearancePreferences } from '#contract/appearance';
import type { Query } from '../core/database';

/** Null for a user who never chose anything, so that what the device shows can stay. */
export async function findAppearance(sql: Query, userId: string): Promise<AppearancePreferences | null> {
  const [preferences] = await sql<AppearancePreferences[]>`
    select theme_id, theme_mode, font_scale, reduce_motion from settings.appearance where user_id = ${userId}`;
  return preferences ?? null;
}

export async function saveAppearance(sql: Query, userId: string, preferences: AppearancePreferences) {
  await sql`
    insert into settings.appearance ${sql({ userId, ...preferences })}
    on conflict (user_id) do update set ${sql(preferences)}`;
}
