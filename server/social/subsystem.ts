/*
 * Joins the routes and jobs of following into one subsystem.
 */
import type { Subsystem } from '../subsystem';
import { followJobs } from './follows';
import { socialRoutes } from './social-routes';

export const social: Subsystem = { name: 'social', routes: socialRoutes, jobs: followJobs };
