/*
 * Hands the server the preference routes, without hubs or jobs.
 */
import type { Subsystem } from '../subsystem';
import { settingsRoutes } from './settings-routes';

export const settings: Subsystem = { name: 'settings', routes: settingsRoutes };
