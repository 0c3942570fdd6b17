/*
 * Registers the referral routes as a subsystem under their own name.
 */
import type { Subsystem } from '../subsystem';
import { referralRoutes } from './referral-routes';

export const referral: Subsystem = { name: 'referral', routes: referralRoutes };
