import type { Subsystem } from '../core/subsystem';
import { referralRoutes } from './referral-routes';

export const referral: Subsystem = { name: 'referral', routes: referralRoutes };
