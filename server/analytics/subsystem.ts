/*
 * Registers the analytics routes as a subsystem under its name.
 */
import type { Subsystem } from '../subsystem';
import { analyticsRoutes } from './analytics-routes';

export const analytics: Subsystem = { name: 'analytics', routes: analyticsRoutes };
