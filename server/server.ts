import { createApi, type Api } from './core/api';
import { serveClient } from './core/client';
import { migrate } from './core/database';
import { subscribe } from './core/events';
import { Hub, serveHubs } from './core/hub';
import type { Context, Subsystem } from './core/subsystem';
import { identityRoutes } from './identity/identity-routes';
import { notificationHub } from './notifications/notification-hub';
import { studyRoutes } from './study/study-routes';

/** In the order in which their tables build on each other. */
const subsystems: Subsystem[] = [
  { name: 'identity', routes: identityRoutes },
  { name: 'notifications', hubs: { notifications: notificationHub } },
  { name: 'study', routes: studyRoutes },
];

export async function createServer(context: Context, clientFolder?: string): Promise<Api> {
  const { sql, tokenSecret } = context;
  await migrate(sql, ['core', ...subsystems.map(({ name }) => name)]);

  const api = await createApi(tokenSecret);
  for (const { routes } of subsystems) {
    await api.register(async scope => routes?.(scope, context), { prefix: '/api/v1' });
  }

  const hubs = new Map<string, Hub>();
  for (const [name, rules] of subsystems.flatMap(({ hubs = {} }) => Object.entries(hubs))) {
    hubs.set(name, new Hub(rules(context)));
  }
  serveHubs(api, hubs, tokenSecret);
  const unsubscribe = await subscribe(sql, (hub, ...event) => hubs.get(hub)?.deliver(...event));
  api.addHook('preClose', async () => {
    for (const hub of hubs.values()) hub.close();
    await unsubscribe();
  });

  await serveClient(api, clientFolder);
  return api;
}
