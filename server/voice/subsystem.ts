import type { Subsystem } from '../subsystem';
import { showCallers } from './callers';
import { CALLERS, HUB, UPKEEP } from './calls';
import { keepCall } from './upkeep';
import { voiceHub } from './voice-hub';
import { voiceRoutes } from './voice-routes';

export const voice: Subsystem = {
  name: 'voice',
  routes: voiceRoutes,
  controls: (api, { media }) => void api.post('/media-loss', () => media.stop?.()),
  hubs: { [HUB]: voiceHub },
  jobs: { [UPKEEP]: keepCall, [CALLERS]: showCallers },
};
