import type { Subsystem } from '../subsystem';
import { identityControls } from './identity-controls';
import { identityRoutes } from './identity-routes';
import { sweepIdentity } from './sweep';

export const identity: Subsystem = {
  name: 'identity',
  routes: identityRoutes,
  jobs: { 'identity.sweep': sweepIdentity },
  controls: identityControls,
};
