import type { AppConfig, ServerVersion } from '#contract/app';
import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import { findLandingStats } from './landing-stats';

const { NODE_ENV: environment = 'production' } = process.env;
const open = { open: true, duringMaintenance: true };

export function appRoutes(api: Api, context: Context) {
  const { sql, config, build } = context;
  api.get('/app/config', { config: open }, async (): Promise<AppConfig> => config.current);

  api.get('/app/version', { config: open }, async (): Promise<ServerVersion> => {
    const { version, buildTime, buildId } = build;
    return { version, environment, buildTime, buildId };
  });

  api.get('/app/landing-stats', { config: { open: true } }, () => findLandingStats(sql));
}
