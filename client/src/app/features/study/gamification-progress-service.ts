import { inject, Injectable, signal } from '@angular/core';
import { catchError, defer, finalize, type Observable, of, shareReplay, tap } from 'rxjs';
import type { GamificationEndpoints, GamificationProgress } from '#contract/gamification';
import { serverApi } from '#app/core/api/server-api';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { StudyChanges } from './study-changes';

/** The student's XP, level and streak, loaded once for all who show them. */
@Injectable({ providedIn: 'root' })
export class GamificationProgressService {
  private readonly ask = serverApi<GamificationEndpoints>();
  private readonly _progress = signal<GamificationProgress | null>(null);
  private readonly _loaded = signal(false);
  readonly progress = this._progress.asReadonly();
  /** Whether the server has answered since the student signed in, well or not. */
  readonly loaded = this._loaded.asReadonly();

  private request?: Observable<GamificationProgress | null>;
  /** Grows with each sign-out and each change of study: answers to what was asked before are dropped. */
  private epoch = 0;

  constructor() {
    inject(SignOutHooks).register(() => this.reset());
    inject(StudyChanges).changes.subscribe(() => this.renew());
  }

  getProgress(): Observable<GamificationProgress> {
    return this.ask('GET /gamification/progress');
  }

  /** Asks the server when it is subscribed to, and only if there is no record yet or `force` is set. */
  load(force = false): Observable<GamificationProgress | null> {
    if (this._progress() && !force) return of(null);
    return (this.request ??= this.newRequest());
  }

  reset() {
    this.epoch++;
    delete this.request;
    this._progress.set(null);
    this._loaded.set(false);
  }

  private renew() {
    if (!this.loaded() && !this.request) return; // nobody shows it yet
    this.epoch++;
    delete this.request;
    this.load(true).subscribe();
  }

  private newRequest(): Observable<GamificationProgress | null> {
    const { epoch } = this;
    const settle = (progress: GamificationProgress | null) => {
      if (epoch !== this.epoch) return;
      if (progress) this._progress.set(progress);
      this._loaded.set(true);
    };
    const request: Observable<GamificationProgress | null> = defer(() => this.getProgress()).pipe(
      catchError(() => of(null)),
      tap(settle),
      finalize(() => {
        if (this.request === request) delete this.request;
      }),
      shareReplay(1),
    );
    return request;
  }
}
