import * as z from 'zod';
import {
  ActivityQuery,
  ActivityRequest,
  CalendarQuery,
  SessionEnd,
  SessionQuery,
  SessionStart,
} from '#contract/study';
import { SubjectQuery } from '#contract/subjects';
import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import { addActivity, deleteActivity, listActivities, replaceActivity } from './activities';
import { endSession, listSessions, startSession } from './sessions';
import { listSubjects } from './subjects';
import { findMonth, findProgress, findTodayStats } from './totals';

const params = z.object({ id: z.uuid() });

export function studyRoutes(api: Api, { sql, now }: Context) {
  api.get('/study/activities', { schema: { querystring: ActivityQuery } }, ({ userId, query }) =>
    listActivities(sql, userId, query.date),
  );
  api.post('/study/activities', { schema: { body: ActivityRequest } }, ({ userId, body }) =>
    addActivity(sql, userId, body, now()),
  );
  api.put(
    '/study/activities/:id',
    { schema: { params, body: ActivityRequest } },
    ({ userId, params, body }) => replaceActivity(sql, userId, params.id, body, now()),
  );
  api.delete('/study/activities/:id', { schema: { params } }, ({ userId, params }) =>
    deleteActivity(sql, userId, params.id, now()),
  );

  api.get('/study/sessions', { schema: { querystring: SessionQuery } }, ({ userId, query }) =>
    listSessions(sql, userId, query),
  );
  api.post('/study/sessions/start', { schema: { body: SessionStart } }, ({ userId, body }) =>
    startSession(sql, userId, body, now()),
  );
  api.put('/study/sessions/:id/end', { schema: { params, body: SessionEnd } }, ({ userId, params, body }) =>
    endSession(sql, userId, params.id, body, now()),
  );

  api.get('/study/stats/today', ({ userId }) => findTodayStats(sql, userId, now()));
  api.get('/study/calendar', { schema: { querystring: CalendarQuery } }, ({ userId, query }) =>
    findMonth(sql, userId, query, now()),
  );
  api.get('/gamification/progress', ({ userId }) => findProgress(sql, userId, now()));
  api.get('/content/subjects', { schema: { querystring: SubjectQuery } }, ({ userId, query }) =>
    listSubjects(sql, userId, query.systemOnly),
  );
}
