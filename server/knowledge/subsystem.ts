/*
 * Joins the knowledge routes and their name into one Subsystem.
 */
import type { Subsystem } from '../subsystem';
import { knowledgeRoutes } from './knowledge-routes';

export const knowledge: Subsystem = { name: 'knowledge', routes: knowledgeRoutes };
