import type { Subsystem } from '../core/subsystem';
import { analyticsRoutes } from './analytics-routes';

export const analytics: Subsystem = { name: 'analytics', routes: analyticsRoutes };
