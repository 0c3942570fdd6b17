import { setTimeout as sleep } from 'node:timers/promises';
import type { Api } from '../core/api';
import type { Sql } from '../core/database';

const TIMEOUT_MS = 3_000;

/** Tells a proxy or a monitor whether this server can work, which it can't without its database. */
export function serveHealth(api: Api, sql: Sql) {
  let asking: Promise<boolean> | undefined; // one question answers all who ask meanwhile
  const ask = () =>
    sql`select 1`
      .then(
        () => true,
        () => false,
      )
      .finally(() => (asking = undefined));
  api.get('/health', { logLevel: 'warn' }, async (_request, reply) => {
    asking ??= ask();
    const isHealthy = await Promise.race([asking, sleep(TIMEOUT_MS, false)]);
    return reply
      .code(isHealthy ? 200 : 503)
      .header('cache-control', 'no-store')
      .send({ database: isHealthy ? 'up' : 'down' });
  });
}
