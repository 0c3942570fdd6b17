/*
 * Joins the presence route and hub, which both count with `countPeople`.
 */
import type { Subsystem } from '../subsystem';
import { presenceHub } from './presence-hub';
import { presenceRoutes } from './presence-routes';

export const presence: Subsystem = {
  name: 'presence',
  routes: presenceRoutes,
  hubs: { presence: presenceHub },
};
