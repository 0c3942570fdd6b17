import type { Subsystem } from './subsystem';
import { cleanUpCore } from './core/cleanup';
import { analytics } from './analytics/subsystem';
import { app } from './app/subsystem';
import { arena } from './arena/subsystem';
import { calendar } from './calendar/subsystem';
import { content } from './content/subsystem';
import { geo } from './geo/subsystem';
import { identity } from './identity/subsystem';
import { knowledge } from './knowledge/subsystem';
import { mood } from './mood/subsystem';
import { notifications } from './notifications/subsystem';
import { planning } from './planning/subsystem';
import { presence } from './presence/subsystem';
import { profile } from './profile/subsystem';
import { referral } from './referral/subsystem';
import { rooms } from './rooms/subsystem';
import { season } from './season/subsystem';
import { settings } from './settings/subsystem';
import { social } from './social/subsystem';
import { study } from './study/subsystem';
import { tavik } from './tavik/subsystem';
import { voice } from './voice/subsystem';

/** In the order in which their tables build on each other. What one consists of stands in its own subsystem.ts. */
export const subsystems: Subsystem[] = [
  { name: 'core', jobs: { 'core.sweep': cleanUpCore } },
  app,
  identity,
  settings,
  notifications,
  study,
  profile,
  social,
  geo,
  referral,
  mood,
  content,
  knowledge,
  season,
  analytics,
  calendar,
  planning,
  presence,
  rooms,
  arena,
  voice,
  tavik,
];
