import { MoodRequest } from '#contract/mood';
import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import { findMood, saveMood } from './moods';

export function moodRoutes(api: Api, { sql, now }: Context) {
  api.get('/mood/today', ({ userId }) => findMood(sql, userId, now()));
  api.post('/mood', { schema: { body: MoodRequest } }, ({ userId, body }) =>
    saveMood(sql, userId, body, now()),
  );
}
