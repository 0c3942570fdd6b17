/*
 * Lets a user read and save today's mood. The handlers call now() for each request, so the day
 * changes while the server runs.
 */
import { MoodRequest, type MoodEndpoints } from '#contract/mood';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { Context } from '../subsystem';
import { findMood, saveMood } from './moods';

export function moodRoutes(api: Api, { sql, now }: Context) {
  const serve = endpoints<MoodEndpoints>(api);
  serve('GET /mood/today', {}, ({ userId }) => findMood(sql, userId, now()));
  serve('POST /mood', { body: MoodRequest }, ({ userId, body }) => saveMood(sql, userId, body, now()));
}
