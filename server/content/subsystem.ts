/*
 * Offers the content routes as a subsystem without jobs of its own.
 */
import type { Subsystem } from '../subsystem';
import { contentRoutes } from './content-routes';

export const content: Subsystem = { name: 'content', routes: contentRoutes };
