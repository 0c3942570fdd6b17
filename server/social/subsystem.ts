import type { Subsystem } from '../core/subsystem';
import { socialRoutes } from './social-routes';

export const social: Subsystem = { name: 'social', routes: socialRoutes };
