import { type AppearanceEndpoints, AppearancePreferences } from '#contract/appearance';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { OwnedId } from '../core/owned-id';
import type { Context } from '../subsystem';
import { findAppearance, saveAppearance } from './appearance';

/**
 * Reading gives null until a user has saved something. Saving writes the whole set of preferences
 * and answers with the body it received.
 */
export function settingsRoutes(api: Api, { sql }: Context) {
  const serve = endpoints<AppearanceEndpoints>(api);
  serve('GET /identity/preferences', {}, ({ userId }) => findAppearance(sql, userId));

  // Looks up the same row that the PUT replaces, which is null before the first save.
  const edits = { stored: ({ userId }: OwnedId) => findAppearance(sql, userId) };
  serve('PUT /identity/preferences', { body: AppearancePreferences, edits }, async ({ userId, body }) => {
    await saveAppearance(sql, userId, body);
    return body;
  });
}
