import type { Subsystem } from '../core/subsystem';
import { tavikRoutes } from './tavik-routes';

export const tavik: Subsystem = { name: 'tavik', routes: tavikRoutes };
