import type { Subsystem } from '../core/subsystem';
import { settingsRoutes } from './settings-routes';

export const settings: Subsystem = { name: 'settings', routes: settingsRoutes };
