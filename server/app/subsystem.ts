/*
 * Gathers the routes, the recurring count of the landing figures and the controls in one
 * `Subsystem`.
 */
import type { Subsystem } from '../subsystem';
import { appControls } from './app-controls';
import { appRoutes } from './app-routes';
import { countLandingStats } from './landing-stats';

export const app: Subsystem = {
  name: 'app',
  routes: appRoutes,
  jobs: { 'app.landing-stats': countLandingStats },
  controls: appControls,
};
