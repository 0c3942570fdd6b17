/*
 * Adds a control that stores a season choice starting `after` milliseconds from the server's own
 * clock, through `chooseSeason`.
 */
import { SeasonChoice } from '#contract/controls';
import type { Api } from '../core/api';
import type { Context } from '../subsystem';
import { chooseSeason } from './seasons';

export function seasonControls(api: Api, { sql, now }: Context) {
  api.post('/season', { schema: { body: SeasonChoice } }, ({ body: { theme, after } }) =>
    chooseSeason(sql, theme, new Date(now().getTime() + after)),
  );
}
