/*
 * Pairs the coach's routes with their name as one subsystem.
 */
import type { Subsystem } from '../subsystem';
import { tavikRoutes } from './tavik-routes';

export const tavik: Subsystem = { name: 'tavik', routes: tavikRoutes };
