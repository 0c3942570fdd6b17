import type { Subsystem } from '../subsystem';
import { socialRoutes } from './social-routes';

export const social: Subsystem = { name: 'social', routes: socialRoutes };
