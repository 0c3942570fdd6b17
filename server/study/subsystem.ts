/*
 * Makes the study routes a subsystem, without hubs or jobs.
 */
import type { Subsystem } from '../subsystem';
import { studyRoutes } from './study-routes';

export const study: Subsystem = { name: 'study', routes: studyRoutes };
