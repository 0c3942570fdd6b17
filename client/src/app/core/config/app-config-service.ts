import { computed, Injectable, signal } from '@angular/core';
import { AsyncSubject, catchError, type Observable, of, timeout } from 'rxjs';
import type { AppConfig, AppEndpoints, LandingStats } from '#contract/app';
import { serverApi } from '../api/server-api';
import { defaultConfig } from './default-config';
import { maintenanceAnswer } from './maintenance-answer';

/** The guards wait for the answer, and the screen is empty meanwhile. */
const TIMEOUT_MS = 6000;

/** What the server allows at the moment. Every `load` asks anew; only those that overlap share a request. */
@Injectable({ providedIn: 'root' })
export class AppConfigService {
  private readonly ask = serverApi<AppEndpoints>();
  private readonly _config = signal(defaultConfig);
  readonly config = this._config.asReadonly();

  readonly features = computed(() => this.config().features);
  readonly maintenance = computed(() => this.config().maintenance);
  readonly registrationOpen = computed(() => this.config().registrationOpen);
  readonly voiceEnabled = computed(() => this.features().rooms?.voice ?? true);
  readonly voiceE2ee = computed(() => this.features().rooms?.voiceE2ee ?? true);

  private running: Observable<AppConfig> | null = null;

  load(): Observable<AppConfig> {
    return this.running ?? this.request();
  }

  refresh(): Observable<AppConfig> {
    this.running = null;
    return this.load();
  }

  /** The numbers of the landing page, or null when they can't be had. */
  getLandingStats(): Observable<LandingStats | null> {
    return this.ask('GET /app/landing-stats').pipe(
      catchError(() => of(null)),
      keep,
    );
  }

  /** Another request was told that the server is in maintenance. */
  markMaintenance(message?: string | null) {
    this._config.update(config => ({ ...config, maintenance: this.inMaintenance(message) }));
  }

  private request(): Observable<AppConfig> {
    const answer = this.ask('GET /app/config').pipe(
      timeout(TIMEOUT_MS),
      catchError((failure: unknown) => {
        const told = maintenanceAnswer(failure);
        return of(told ? { ...defaultConfig, maintenance: this.inMaintenance(told.message) } : defaultConfig);
      }),
      keep,
    );
    this.running = answer;
    answer.subscribe(config => {
      this._config.set(config);
      if (this.running === answer) this.running = null;
    });
    return answer;
  }

  private inMaintenance(message?: string | null): AppConfig['maintenance'] {
    return { enabled: true, message: message ?? this.maintenance().message };
  }
}

/** Asks at once, goes on when the asker leaves, and has the answer ready for whoever comes later. */
function keep<T>(source: Observable<T>): Observable<T> {
  const answer = new AsyncSubject<T>();
  source.subscribe(answer);
  return answer.asObservable();
}
