/*
 * Hands the server the rooms' routes, the hub served under `study-room`, and three job handlers
 * keyed by job kind.
 */
import type { Subsystem } from '../subsystem';
import { keepDailyRoom, notifyOfDailyRoom } from './daily-room';
import { forgetSilent, roomHub } from './room-hub';
import { roomRoutes } from './room-routes';

export const rooms: Subsystem = {
  name: 'rooms',
  routes: roomRoutes,
  hubs: { 'study-room': roomHub },
  jobs: { 'rooms.daily': keepDailyRoom, 'rooms.daily-news': notifyOfDailyRoom, 'rooms.silent': forgetSilent },
};
