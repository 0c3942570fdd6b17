import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { finalize } from 'rxjs';
import type { StudySession, TodayStats } from '#contract/study';
import type { Subject } from '#contract/subjects';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastEnvelopeError, toastRequestError } from '#app/core/notifications/toasts';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { StudyService } from '#app/features/study/study-service';
import { SubjectsClient } from '#app/features/study/subjects-client';
import { Glyph } from '#app/features/subjects/glyph';
import { subjectGlyph } from '#app/features/subjects/subject-glyph';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { Xp } from '#app/shared/widgets/xp/xp';
import { SessionStopwatch } from './session-stopwatch';
import { clockText, lengthText } from './session-time';
import { SessionView } from './session-view/session-view';

const TRY_AGAIN = 'دوباره امتحان کن.';
const SHOWN_SESSIONS = 5;

/** Study in a session that the server times: left open, it is found again. */
@Component({
  selector: 'app-study',
  imports: [Glyph, Icon, PageHeader, SessionView, Spinner, UiButton, Xp],
  providers: [SessionStopwatch],
  templateUrl: './study.html',
  styleUrl: './study.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Study {
  private readonly study = inject(StudyService);
  private readonly subjectsClient = inject(SubjectsClient);
  private readonly settings = inject(UserSettingsService);
  private readonly toaster = inject(NotificationCenterService);
  private readonly stopwatch = inject(SessionStopwatch);

  protected readonly stats = signal<TodayStats | null>(null);
  protected readonly activeSession = signal<StudySession | null>(null);
  private readonly sessions = signal<StudySession[]>([]);
  protected readonly subjects = signal<Subject[]>([]);
  protected readonly selectedSubject = signal<Subject | null>(null);
  protected readonly starting = signal(false);
  protected readonly ending = signal(false);
  protected readonly sessionNotes = signal('');

  protected readonly recentSessions = computed(() => this.sessions().slice(0, SHOWN_SESSIONS));
  protected readonly timerDisplay = computed(() => clockText(this.stopwatch.elapsedSeconds()));
  protected readonly goalShare = computed(() => {
    const done = (this.stats()?.todaySeconds ?? 0) + this.stopwatch.elapsedSeconds();
    return Math.min(1, done / Math.max(1, this.settings.dailyGoalMinutes() * 60));
  });
  protected readonly formatTime = lengthText;
  protected readonly glyph = subjectGlyph;
  /** Grows with each start and end, which a question asked before knows nothing of. */
  private changes = 0;

  constructor() {
    this.settings.ensureStudyPrefs();
    this.loadStats();
    this.subjectsClient.getSubjects().subscribe({
      next: ({ success, data }) => success && this.subjects.set(data ?? []),
      error: () => undefined,
    });
    this.loadSessions();
  }

  protected startSession() {
    if (this.starting()) return;
    this.starting.set(true);
    const { id, name } = this.selectedSubject() ?? {};
    const title = 'جلسه شروع نشد';
    this.study
      .startSession(id, name)
      .pipe(finalize(() => this.starting.set(false)))
      .subscribe({
        next: reply => {
          if (!reply.success || !reply.data) {
            return toastEnvelopeError(this.toaster, title, reply, TRY_AGAIN);
          }
          this.changes++;
          this.sessionNotes.set('');
          this.activeSession.set(reply.data);
          this.stopwatch.start();
        },
        error: failure => toastRequestError(this.toaster, title, failure, TRY_AGAIN),
      });
  }

  protected endSession() {
    const session = this.activeSession();
    if (!session || this.ending()) return;
    this.ending.set(true);
    const notes = this.sessionNotes().trim() || undefined;
    const title = 'جلسه بسته نشد';
    this.study
      .endSession(session.id, notes, this.stopwatch.elapsedSeconds())
      .pipe(finalize(() => this.ending.set(false)))
      .subscribe({
        next: reply => {
          if (!reply.success) return toastEnvelopeError(this.toaster, title, reply, TRY_AGAIN);
          this.changes++;
          this.activeSession.set(null);
          this.sessionNotes.set('');
          this.stopwatch.reset();
          this.loadStats();
          this.loadSessions();
        },
        error: failure => toastRequestError(this.toaster, title, failure, TRY_AGAIN),
      });
  }

  private loadStats() {
    const { changes } = this;
    this.study.getTodayStats().subscribe({
      next: ({ success, data }) => {
        if (!success || !data || changes !== this.changes) return;
        this.stats.set(data);
        if (!data.activeSession) return;
        this.activeSession.set(data.activeSession);
        this.stopwatch.start(Math.floor((Date.now() - Date.parse(data.activeSession.startedAt)) / 1000));
      },
      error: () => undefined,
    });
  }

  private loadSessions() {
    this.study.getSessions().subscribe({
      next: ({ success, data }) => success && this.sessions.set(data?.items ?? []),
      error: () => undefined,
    });
  }
}
