/*
 * Gathers the arena's routes and its jobs, finishing battles and telling ranks, into one object.
 */
import type { Subsystem } from '../subsystem';
import { arenaRoutes } from './arena-routes';
import { finishBattle } from './battles';
import { notifyOfRanks } from './rank-notifications';

export const arena: Subsystem = {
  name: 'arena',
  routes: arenaRoutes,
  jobs: { 'arena.finish': finishBattle, 'arena.ranks': notifyOfRanks },
};
