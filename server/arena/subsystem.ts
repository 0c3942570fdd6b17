import type { Subsystem } from '../subsystem';
import { arenaRoutes } from './arena-routes';
import { finishBattle } from './battles';
import { tellRanks } from './rank-news';

export const arena: Subsystem = {
  name: 'arena',
  routes: arenaRoutes,
  jobs: { 'arena.finish': finishBattle, 'arena.ranks': tellRanks },
};
