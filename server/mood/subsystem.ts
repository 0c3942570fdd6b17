/*
 * Joins the mood routes and their name into one Subsystem.
 */
import type { Subsystem } from '../subsystem';
import { moodRoutes } from './mood-routes';

export const mood: Subsystem = { name: 'mood', routes: moodRoutes };
