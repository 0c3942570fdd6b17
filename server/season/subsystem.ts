import type { Subsystem } from '../core/subsystem';
import { seasonControls } from './season-controls';
import { seasonRoutes } from './season-routes';

export const season: Subsystem = { name: 'season', routes: seasonRoutes, controls: seasonControls };
