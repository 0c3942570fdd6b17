import { analyticsRoutes } from './analytics/analytics-routes';
import { appRoutes } from './app/app-routes';
import { readBuild } from './app/build';
import { serveCrawlerFiles } from './app/crawler-files';
import { countLandingStats } from './app/landing-stats';
import { LiveConfig } from './app/live-config';
import { refuseInMaintenance } from './app/maintenance';
import { calendarRoutes } from './calendar/calendar-routes';
import { reminderJobs } from './calendar/reminders';
import { controlRoutes } from './controls/control-routes';
import { Disturbances } from './controls/disturbances';
import { serveOperatorFiles } from './app/operator-files';
import { createApi } from './core/api';
import { serveClient } from './core/client';
import { migrate } from './core/database';
import { subscribe } from './core/events';
import { Hub, serveHubs } from './core/hub';
import { JobRunner } from './core/job-runner';
import type { Context, Subsystem } from './core/subsystem';
import { sweepCore } from './core/sweep';
import { AccessTokens } from './core/tokens';
import { UserLimits } from './core/user-limits';
import { identityRoutes } from './identity/identity-routes';
import { SmsOutbox } from './identity/sms';
import { knowledgeRoutes } from './knowledge/knowledge-routes';
import { sweepIdentity } from './identity/sweep';
import { moodRoutes } from './mood/mood-routes';
import { serveMusic } from './music/serve-music';
import { notificationHub } from './notifications/notification-hub';
import { notificationRoutes } from './notifications/notification-routes';
import { remindOfStudy } from './notifications/study-reminder';
import { planningRoutes } from './planning/planning-routes';
import { presenceHub } from './presence/presence-hub';
import { presenceRoutes } from './presence/presence-routes';
import { profileRoutes } from './profile/profile-routes';
import { referralRoutes } from './referral/referral-routes';
import { keepDailyRoom, tellOfDailyRoom } from './rooms/daily-room';
import { forgetSilent, roomHub } from './rooms/room-hub';
import { roomRoutes } from './rooms/room-routes';
import { seasonRoutes } from './season/season-routes';
import { settingsRoutes } from './settings/settings-routes';
import { studyRoutes } from './study/study-routes';
import { serveUploads } from './uploads/serve-uploads';

/** In the order in which their tables build on each other. */
const subsystems: Subsystem[] = [
  { name: 'core', jobs: { 'core.sweep': sweepCore } },
  { name: 'app', routes: appRoutes, jobs: { 'app.landing-stats': countLandingStats } },
  { name: 'identity', routes: identityRoutes, jobs: { 'identity.sweep': sweepIdentity } },
  { name: 'settings', routes: settingsRoutes },
  {
    name: 'notifications',
    routes: notificationRoutes,
    hubs: { notifications: notificationHub },
    jobs: { 'notifications.study-reminder': remindOfStudy },
  },
  { name: 'study', routes: studyRoutes },
  { name: 'profile', routes: profileRoutes },
  { name: 'referral', routes: referralRoutes },
  { name: 'mood', routes: moodRoutes },
  { name: 'knowledge', routes: knowledgeRoutes },
  { name: 'season', routes: seasonRoutes },
  { name: 'analytics', routes: analyticsRoutes },
  { name: 'calendar', routes: calendarRoutes, jobs: reminderJobs },
  { name: 'planning', routes: planningRoutes },
  { name: 'presence', routes: presenceRoutes, hubs: { presence: presenceHub } },
  {
    name: 'rooms',
    routes: roomRoutes,
    hubs: { 'study-room': roomHub },
    jobs: { 'rooms.daily': keepDailyRoom, 'rooms.daily-news': tellOfDailyRoom, 'rooms.silent': forgetSilent },
  },
];

type Optional = Partial<Pick<Context, 'sms' | 'smsPerHour' | 'webUrl'>>;
interface Settings extends Omit<Context, 'config' | 'jobs' | 'build' | keyof Optional>, Optional {
  /** Opens the door through which browser tests control the server. */
  controls?: boolean;
  /** Whose word about the client's address and protocol counts. */
  trustedProxies?: string[];
}

export async function createServer(
  { controls, trustedProxies = ['loopback'], ...given }: Settings,
  clientFolder?: string,
) {
  const { sql, tokenSecret } = given;
  await migrate(
    sql,
    subsystems.map(({ name }) => name),
  );
  const config = await LiveConfig.open(sql);
  const context: Context = {
    sms: new SmsOutbox(given.dataFolder),
    smsPerHour: 2000,
    webUrl: 'http://localhost',
    ...given,
    config,
    jobs: new JobRunner(sql, () => context.now()),
    build: readBuild(clientFolder),
  };

  const disturbances = new Disturbances();
  const tokens = new AccessTokens(tokenSecret);
  const limits = new UserLimits();
  const gates = [...(controls ? [disturbances.meet] : []), refuseInMaintenance(config)];
  const api = await createApi({ tokens, limits, trustedProxies, gates });
  if (controls) {
    await api.register(async scope => controlRoutes(scope, context, disturbances), {
      prefix: '/api/controls',
    });
  }
  for (const { routes } of subsystems) {
    await api.register(async scope => routes?.(scope, context), { prefix: '/api/v1' });
  }

  const hubs = new Map<string, Hub>();
  for (const [name, rules] of subsystems.flatMap(({ hubs = {} }) => Object.entries(hubs))) {
    hubs.set(name, new Hub(users => rules(context, users)));
  }
  serveHubs(api, hubs, { tokens, limits });
  const forgetRevocations = await tokens.follow(sql, sessionId => {
    for (const hub of hubs.values()) hub.closeSession(sessionId);
  });
  const unsubscribe = await subscribe(sql, hubs);
  api.addHook('preClose', async () => {
    for (const hub of hubs.values()) hub.close();
    await Promise.all([unsubscribe(), forgetRevocations(), config.close()]);
  });

  const handlers = subsystems.flatMap(({ jobs = {} }) => Object.entries(jobs));
  await context.jobs.start(Object.fromEntries(handlers.map(([kind, handler]) => [kind, handler(context)])));
  api.addHook('preClose', () => context.jobs.stop());

  await serveUploads(api, given.dataFolder);
  await serveMusic(api, given.dataFolder);
  await serveOperatorFiles(api, given.dataFolder);
  serveCrawlerFiles(api, context.webUrl);
  await serveClient(api, clientFolder);
  return Object.assign(api, { context });
}
