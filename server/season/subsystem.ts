/*
 * Gives the server the season's routes and its control for choosing.
 */
import type { Subsystem } from '../subsystem';
import { seasonControls } from './season-controls';
import { seasonRoutes } from './season-routes';

export const season: Subsystem = { name: 'season', routes: seasonRoutes, controls: seasonControls };
