/*
 * Sends the requests for to-dos and reports each successful change to analytics. The reports sit
 * in tap(), which runs when an answer arrives, so a request that ends in an error leaves no trace
 * there. They belong to the returned stream, so a caller has to subscribe for them to happen.
 */
import { inject, Injectable } from '@angular/core';
import { tap } from 'rxjs';
import type { CreateTodoRequest, PlanningEndpoints } from '#contract/planning';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { serverApi } from '#app/core/api/server-api';
import { EngagementTracker } from '../engagement/engagement-tracker';

/** The student's to-dos. Who shows them keeps a list of their own. */
@Injectable({ providedIn: 'root' })
export class PlanningApi {
  private readonly ask = serverApi<PlanningEndpoints>();
  private readonly analytics = inject(AnalyticsService);
  private readonly engagement = inject(EngagementTracker);

  /** Only those that are done or not, or that are due on a day, given as yyyy-mm-dd. */
  getTodos(completed?: boolean, date?: string) {
    // `completed` is passed on untouched because false is a real filter, while an empty date means
    // no filter.
    return this.ask('GET /planning/todos', { query: { completed, date: date || undefined } });
  }

  createTodo(request: CreateTodoRequest, newId?: string) {
    return this.ask('POST /planning/todos', { body: request, newId }).pipe(
      tap(() =>
        this.analytics.track(AnalyticsEvent.TodoCreated, {
          priority: request.priority,
          source: request.dueDate ? 'scheduled' : 'undated',
        }),
      ),
    );
  }

  completeTodo(id: string, complete: boolean) {
    return this.ask('PATCH /planning/todos/:id/complete', { path: { id }, body: { complete } }).pipe(
      tap(() => {
        this.analytics.track(complete ? AnalyticsEvent.TodoCompleted : AnalyticsEvent.TodoReopened);
        // Only finishing a task is recorded as engagement. Reopening it records nothing there and
        // does not take the earlier entry back.
        if (complete) this.engagement.record('task');
      }),
    );
  }

  deleteTodo(id: string) {
    return this.ask('DELETE /planning/todos/:id', { path: { id } }).pipe(
      tap(() => this.analytics.track(AnalyticsEvent.TodoDeleted)),
    );
  }
}
