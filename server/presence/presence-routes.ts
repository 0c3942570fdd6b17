/*
 * Answers with a fresh `countPeople` for each request, the same count that the hub's beats send
 * out.
 */
import type { PresenceEndpoints } from '#contract/presence';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { Context } from '../subsystem';
import { countPeople } from './people';

export function presenceRoutes(api: Api, { sql }: Context) {
  const serve = endpoints<PresenceEndpoints>(api);
  serve('GET /app/presence', {}, () => countPeople(sql));
}
