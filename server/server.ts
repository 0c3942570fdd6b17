/*
 * Assembles the server from its settings and returns the API with its context attached. Migrations
 * run first, because the steps after them use the database. One context is then built and shared
 * by the routes, hubs and jobs of the subsystems, and the file routes and the client are added
 * last. What keeps running in the background is ended by the two `preClose` hooks.
 */
import { readBuild } from './app/build';
import { ClientBuilds } from './app/client-builds';
import { serveCrawlerFiles } from './app/crawler-files';
import { serveHealth } from './app/health';
import { linkPreviews } from './app/link-previews';
import { LiveConfig } from './app/live-config';
import { refuseInMaintenance } from './app/maintenance';
import { Controls } from './controls/controls';
import { serveOperatorFiles } from './app/operator-files';
import { withCurrentTransaction } from './core/answer-once';
import { createApi } from './core/api';
import { serveClient } from './core/client';
import { migrate } from './core/migrations';
import { subscribe } from './core/events';
import { Hub, serveHubs } from './core/hub';
import { JobRunner } from './core/job-runner';
import { serveLastingFiles } from './core/lasting-files';
import type { LogFormat } from './core/log';
import { securityHeaders } from './core/security-headers';
import type { Context } from './subsystem';
import { AccessTokens } from './core/tokens';
import { UserLimits } from './core/user-limits';
import { SmsOutbox } from './identity/sms';
import { newPushKeys } from './notifications/push/push-keys';
import { serveMusic } from './music/serve-music';
import { subsystems } from './subsystems';
import { PictureStore } from './uploads/picture-store';
import { noMedia } from './voice/media/media';
import { serveMedia } from './voice/media/serve-media';

/**
 * What a caller may leave out, since `createServer` has a default for each.
 */
type Optional = Partial<
  Pick<Context, 'sms' | 'smsPerHour' | 'webUrl' | 'media' | 'pushKeys' | 'coachLaunched' | 'coachCallsPerDay'>
>;
/**
 * The omitted fields are made by `createServer` itself, so a caller can't supply them.
 */
interface Settings
  extends Omit<Context, 'config' | 'jobs' | 'build' | 'allowsLoopbackPush' | keyof Optional>, Optional {
  /** Opens the door through which browser tests control the server. */
  controls?: boolean;
  /** Whose word about the client's address and protocol counts. */
  trustedProxies?: string[];
  /** What the outside analytics service may be loaded from and report to. */
  analyticsHosts?: string[];
  logFormat?: LogFormat;
}

export async function createServer(
  {
    controls: isControlled,
    trustedProxies = ['loopback'],
    analyticsHosts = [],
    logFormat = 'text',
    ...given
  }: Settings,
  builtClient?: string,
) {
  const { sql, tokenSecret } = given;
  await migrate(
    sql,
    subsystems.map(({ name }) => name),
  );
  const builds = new ClientBuilds(given.dataFolder);
  // Stays empty without a built client, and `serveClient` then receives undefined.
  const clientFolder = builtClient && builds.add(builtClient);
  const config = await LiveConfig.open(sql);
  const controls = new Controls(given.now);
  // The order of the entries matters: `given` replaces the defaults above it, and the entries
  // below replace `given`. A key given as undefined also replaces its default. `now` is the clock
  // of the controls, so code that takes the time from the context follows that clock.
  const context: Context = {
    sms: new SmsOutbox(given.dataFolder),
    smsPerHour: 2000,
    webUrl: 'http://localhost',
    media: noMedia,
    pushKeys: newPushKeys(),
    coachLaunched: true,
    coachCallsPerDay: 100,
    ...given,
    now: controls.clock.now,
    allowsLoopbackPush: isControlled === true,
    config,
    jobs: new JobRunner(sql, controls.clock.now),
    build: readBuild(clientFolder),
  };

  const tokens = new AccessTokens(tokenSecret);
  const limits = new UserLimits();
  // The gates of the controls exist only on a controlled server and come before the maintenance
  // gate.
  const gates = [...(isControlled ? controls.gates : []), refuseInMaintenance(config)];
  const headers = securityHeaders({ ...context, analyticsHosts }, clientFolder);
  const api = await createApi({ sql, tokens, limits, trustedProxies, gates, headers, logFormat });
  if (isControlled) {
    await api.register(scope => controls.serve(scope, subsystems, context), { prefix: '/api/controls' });
  }
  // Only the routes get the wrapped `sql`; hubs, jobs and controls work with the plain one from
  // the context.
  const forRoutes = { ...context, sql: withCurrentTransaction(sql) };
  for (const { routes } of subsystems) {
    await api.register(async scope => routes?.(scope, forRoutes), { prefix: '/api/v1' });
  }

  // Connections, revoked sessions and database events all share this map. Names must be unique
  // across subsystems, as a second hub of the same name would replace the first.
  const hubs = new Map<string, Hub>();
  for (const [name, rules] of subsystems.flatMap(({ hubs = {} }) => Object.entries(hubs))) {
    hubs.set(name, new Hub(users => rules(context, users)));
  }
  serveHubs(api, hubs, { tokens, limits });
  serveMedia(api, context.media);
  // A session may have connections in several hubs, so its end is passed to each of them.
  const forgetRevocations = await tokens.follow(sql, sessionId => {
    for (const hub of hubs.values()) hub.closeSession(sessionId);
  });
  const unsubscribe = await subscribe(sql, hubs);
  // Hubs close first; then the listeners and the configuration are shut down side by side.
  api.addHook('preClose', async () => {
    for (const hub of hubs.values()) hub.close();
    await Promise.all([unsubscribe(), forgetRevocations(), config.close()]);
  });

  // Each entry is a factory that is called once with the context to give the real handler. Of two
  // entries with the same job kind, the later would win.
  const handlers = subsystems.flatMap(({ jobs = {} }) => Object.entries(jobs));
  await context.jobs.start(Object.fromEntries(handlers.map(([kind, handler]) => [kind, handler(context)])));
  api.addHook('preClose', () => context.jobs.stop());

  await serveLastingFiles(api, '/uploads/', new PictureStore(given.dataFolder).folder);
  await serveMusic(api);
  await serveOperatorFiles(api, given.dataFolder);
  serveCrawlerFiles(api, context.webUrl);
  serveHealth(api, sql);
  const { webUrl } = context;
  serveClient(
    api,
    clientFolder
      ? {
          folder: clientFolder,
          // The arrow function keeps `findWith` attached to `builds`.
          findOther: path => builds.findWith(path),
          webUrl,
          previewOf: linkPreviews(webUrl),
        }
      : undefined,
  );
  // Extends the API object itself, so callers can reach the clock, configuration and jobs that are
  // really in use.
  return Object.assign(api, { context });
}
