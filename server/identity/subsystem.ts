/*
 * Bundles the routes, the controls and one named clean-up job of identity into a single Subsystem
 * value.
 */
import type { Subsystem } from '../subsystem';
import { identityControls } from './identity-controls';
import { identityRoutes } from './identity-routes';
import { cleanUpIdentity } from './cleanup';

export const identity: Subsystem = {
  name: 'identity',
  routes: identityRoutes,
  jobs: { 'identity.sweep': cleanUpIdentity },
  controls: identityControls,
};
