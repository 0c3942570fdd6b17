/*
 * Registers planning with its routes alone, without hubs or jobs.
 */
import type { Subsystem } from '../subsystem';
import { planningRoutes } from './planning-routes';

export const planning: Subsystem = { name: 'planning', routes: planningRoutes };
