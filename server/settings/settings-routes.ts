import { AppearancePreferences } from '#contract/appearance';
import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import { findAppearance, saveAppearance } from './appearance';

export function settingsRoutes(api: Api, { sql }: Context) {
  api.get('/identity/preferences', ({ userId }) => findAppearance(sql, userId));

  api.put('/identity/preferences', { schema: { body: AppearancePreferences } }, async ({ userId, body }) => {
    await saveAppearance(sql, userId, body);
    return body;
  });
}
