/*
 * Brings the calendar's routes and its reminder job together as one subsystem.
 */
import type { Subsystem } from '../subsystem';
import { calendarRoutes } from './calendar-routes';
import { reminderJobs } from './reminders';

export const calendar: Subsystem = { name: 'calendar', routes: calendarRoutes, jobs: reminderJobs };
