/*
 * Answers what a client asks before anyone has signed in: the current config, the running build
 * and the figures for visitors.
 */
import type { AppEndpoints } from '#contract/app';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { Context } from '../subsystem';
import { findLandingStats } from './landing-stats';

const { NODE_ENV: environment = 'production' } = process.env;
/**
 * Config and version must answer during maintenance too, or a client could not learn of it. The
 * landing figures lack that flag.
 */
const open = { open: true, duringMaintenance: true };

export function appRoutes(api: Api, context: Context) {
  const { sql, config, build } = context;
  const serve = endpoints<AppEndpoints>(api);
  serve('GET /app/config', { config: open }, () => config.current);

  serve('GET /app/version', { config: open }, () => {
    const { version, buildTime, buildId } = build;
    return { version, environment, buildTime, buildId };
  });

  serve('GET /app/landing-stats', { config: { open: true } }, () => findLandingStats(sql));
}
