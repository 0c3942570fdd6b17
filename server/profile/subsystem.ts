import type { Subsystem } from '../subsystem';
import { profileRoutes } from './profile-routes';

export const profile: Subsystem = { name: 'profile', routes: profileRoutes };
