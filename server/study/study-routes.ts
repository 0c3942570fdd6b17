/*
 * Puts study activities, study sessions, totals and subjects on HTTP. Handlers keep no state: they
 * hand the user's id, the checked input and the shared `sql` to the functions that do the work.
 * Where a result depends on the time, `now()` is called inside the handler, so the time is read
 * anew for each request. New rows take their id from `newId`, while edits, deletes and the end of
 * a session take it from the path.
 */
import * as z from 'zod';
import type { GamificationEndpoints } from '#contract/gamification';
import {
  ActivityQuery,
  ActivityRequest,
  CalendarQuery,
  SessionEnd,
  SessionQuery,
  SessionStart,
  type StudyEndpoints,
} from '#contract/study';
import { type SubjectEndpoints, SubjectQuery } from '#contract/subjects';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { OwnedId } from '../core/owned-id';
import type { Context } from '../subsystem';
import { addActivity, deleteActivity, findActivity, listActivities, replaceActivity } from './activities';
import { endSession, listSessions, startSession } from './sessions';
import { listSubjects } from './subjects';
import { findMonth, findProgress, findTodayStats } from './totals';

type Served = StudyEndpoints & SubjectEndpoints & GamificationEndpoints;
/**
 * Shared by the three routes that name one activity or session in their path.
 */
const params = z.object({ id: z.uuid() });

export function studyRoutes(api: Api, { sql, now }: Context) {
  const serve = endpoints<Served>(api);
  serve('GET /study/activities', { query: ActivityQuery }, ({ userId, query }) =>
    listActivities(sql, userId, query.date),
  );
  serve('POST /study/activities', { body: ActivityRequest }, ({ userId, newId, body }) =>
    addActivity(sql, { userId, id: newId }, body, now()),
  );
  // Start, end, date and minutes describe one stretch and must fit each other, so they are listed
  // as belonging together; a new end beside an old duration would contradict itself.
  const edits = {
    stored: (activity: OwnedId) => findActivity(sql, activity),
    together: ['startedAt', 'endedAt', 'date', 'durationMinutes'],
  };
  serve('PUT /study/activities/:id', { params, body: ActivityRequest, edits }, ({ userId, params, body }) =>
    replaceActivity(sql, { userId, id: params.id }, body, now()),
  );
  serve('DELETE /study/activities/:id', { params }, ({ userId, params }) =>
    deleteActivity(sql, { userId, id: params.id }, now()),
  );

  serve('GET /study/sessions', { query: SessionQuery }, ({ userId, query }) =>
    listSessions(sql, userId, query),
  );
  serve('POST /study/sessions/start', { body: SessionStart }, ({ userId, newId, body }) =>
    startSession(sql, { userId, id: newId }, body, now()),
  );
  serve('PUT /study/sessions/:id/end', { params, body: SessionEnd }, ({ userId, params, body }) =>
    endSession(sql, { userId, id: params.id }, body, now()),
  );

  // There is no query here: the day that counts as today follows from the server's clock alone.
  serve('GET /study/stats/today', {}, ({ userId }) => findTodayStats(sql, userId, now()));
  serve('GET /study/calendar', { query: CalendarQuery }, ({ userId, query }) =>
    findMonth(sql, userId, query, now()),
  );
  serve('GET /gamification/progress', {}, ({ userId }) => findProgress(sql, userId, now()));
  serve('GET /content/subjects', { query: SubjectQuery }, ({ userId, query }) =>
    listSubjects(sql, userId, query.systemOnly),
  );
}
