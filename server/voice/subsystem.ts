/*
 * Hands the server the routes, hub and jobs of calls, and a control that stops the media server
 * where `media` has a `stop`.
 */
import type { Subsystem } from '../subsystem';
import { keepCallersPresent } from './callers';
import { CALLERS, HUB, UPKEEP } from './calls';
import { callUpkeep } from './upkeep';
import { voiceHub } from './voice-hub';
import { voiceRoutes } from './voice-routes';

export const voice: Subsystem = {
  name: 'voice',
  routes: voiceRoutes,
  controls: (api, { media }) => void api.post('/media-loss', () => media.stop?.()),
  hubs: { [HUB]: voiceHub },
  jobs: { [UPKEEP]: callUpkeep, [CALLERS]: keepCallersPresent },
};
