import type { BuildInfo } from '#contract/app';
import type { LiveConfig } from './app/live-config';
import type { SmsSender } from './identity/sms';
import type { PushKeys } from './notifications/push/push-keys';
import type { CoachModel } from './tavik/coach-model';
import type { Media } from './voice/media/media';
import type { Api } from './core/api';
import type { Sql } from './core/database';
import type { ConnectedUsers } from './core/hub';
import type { HubRules } from './core/hub-connection';
import type { JobRunner } from './core/job-runner';
import type { JobHandler } from './core/jobs';

/** What every subsystem works with. */
export interface Context {
  sql: Sql;
  tokenSecret: string;
  /** Where files are kept that the database does not hold. */
  dataFolder: string;
  sms: SmsSender;
  /** How many text messages the whole server sends at most. */
  smsPerHour: number;
  /** Where people open the app, without a slash at the end. */
  webUrl: string;
  /** Of an outside media server for calls. */
  mediaUrl?: string | undefined;
  media: Media;
  pushKeys: PushKeys;
  /** For tests, whose push service is on this machine. */
  allowsLoopbackPush: boolean;
  /** Whether students can talk to the coach. */
  coachLaunched: boolean;
  /** Without one the built-in coach answers. */
  coachModel?: CoachModel | undefined;
  /** How often a student may ask the model. */
  coachCallsPerDay: number;
  config: LiveConfig;
  jobs: JobRunner;
  /** Of the client that is served. */
  build: BuildInfo;
  /** The clock of all rules; tests set it. */
  now(): Date;
}

export interface Subsystem {
  /** Also the name of its folder, where its numbered .sql files lie. */
  name: string;
  routes?(api: Api, context: Context): void;
  /** What only browser tests may ask of it, at /api/controls. */
  controls?(api: Api, context: Context): void;
  hubs?: Record<string, (context: Context, users: ConnectedUsers) => HubRules>;
  /** What each kind of job does. The names begin with the subsystem's: `calendar.reminder`. */
  jobs?: Record<string, (context: Context) => JobHandler>;
}
