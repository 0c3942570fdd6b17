import type { Subsystem } from '../core/subsystem';
import { planningRoutes } from './planning-routes';

export const planning: Subsystem = { name: 'planning', routes: planningRoutes };
