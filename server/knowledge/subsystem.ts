import type { Subsystem } from '../core/subsystem';
import { knowledgeRoutes } from './knowledge-routes';

export const knowledge: Subsystem = { name: 'knowledge', routes: knowledgeRoutes };
