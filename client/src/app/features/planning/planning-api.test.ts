/*
 * Checks that PlanningApi tells analytics about a to-do only after the server has reported
 * success. Requests go to Angular's HTTP testing controller, and the test answers each one by hand
 * before it looks at what was tracked.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { PlanningApi } from './planning-api';

it('reports what the server has done, and nothing that it refused', () => {
  const track = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AnalyticsService, useValue: { track } },
    ],
  });
  const api = TestBed.inject(PlanningApi);
  const server = TestBed.inject(HttpTestingController);
  // match() also removes the requests it finds, so the first entry is the one just sent.
  const answer = (success: boolean) => server.match(() => true)[0]!.flush({ success, data: null });
  // splice(0) empties the record, so each reading covers only the calls since the last one.
  const reported = () => track.mock.calls.splice(0).map(([event, tags]) => [event, tags] as unknown[]);
  const failed = vi.fn();

  api.createTodo({ title: 'تست', priority: 'High', dueDate: '2026-01-01' }).subscribe();
  answer(true);
  api.completeTodo('1', false).subscribe();
  answer(true);
  expect(reported()).toEqual([
    ['todo_created', { priority: 'High', source: 'scheduled' }],
    ['todo_reopened', undefined],
  ]);
  api.completeTodo('1', true).subscribe({ error: failed });
  // A refusal inside the envelope has to reach the subscriber as an error, and nothing may be
  // tracked.
  answer(false);
  expect([reported(), failed.mock.calls.length]).toEqual([[], 1]);
});
