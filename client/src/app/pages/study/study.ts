import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import type { OpenSession, StudySession } from '#contract/study';
import type { Subject } from '#contract/subjects';
import { loading } from '#app/core/api/loading';
import { ServerTime } from '#app/core/api/server-time';
import { saving } from '#app/core/api/saving';
import { UnsavedTexts } from '#app/core/drafts/unsaved-texts';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { StudyChanges } from '#app/features/study/study-changes';
import { StudyService } from '#app/features/study/study-service';
import { SubjectsClient } from '#app/features/study/subjects-client';
import { Glyph } from '#app/features/subjects/glyph';
import { subjectGlyph } from '#app/features/subjects/subject-glyph';
import { Radio, RadioGroup } from '#app/shared/forms/radio-group';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { Ring } from '#app/shared/widgets/ring/ring';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { Xp } from '#app/shared/widgets/xp/xp';
import { SessionStopwatch } from './session-stopwatch';
import { lengthText, stopwatchText } from './session-time';
import { SessionView } from './session-view/session-view';

const TRY_AGAIN = 'دوباره امتحان کن.';
const SHOWN_SESSIONS = 5;

/** Study in a session that the server times: left open, it is found again. */
@Component({
  selector: 'app-study',
  imports: [
    Glyph,
    Icon,
    PageHeader,
    Radio,
    RadioGroup,
    Ring,
    SectionState,
    SessionView,
    Spinner,
    UiButton,
    Xp,
  ],
  providers: [SessionStopwatch],
  templateUrl: './study.html',
  styleUrl: './study.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Study {
  private readonly study = inject(StudyService);
  private readonly subjectsClient = inject(SubjectsClient);
  private readonly settings = inject(UserSettingsService);
  private readonly notifications = inject(NotificationCenterService);
  private readonly stopwatch = inject(SessionStopwatch);
  private readonly serverTime = inject(ServerTime);

  private readonly reloadOn = inject(StudyChanges).changes;
  protected readonly stats = loading({ ask: () => this.study.getTodayStats(), reloadOn: this.reloadOn });
  protected readonly sessions = loading({
    ask: () => this.study.getSessions().pipe(map(({ items }) => items)),
    reloadOn: this.reloadOn,
  });
  protected readonly subjects = loading({ ask: () => this.subjectsClient.getSubjects() });
  protected readonly activeSession = signal<StudySession | null>(null);
  protected readonly selectedSubject = signal<Subject | null>(null);
  protected readonly starting = saving();
  protected readonly ending = saving();
  protected readonly sessionNotes = signal('');
  /** Keeps the notes of the session for a page that is loaded anew, and for the tab that ends it. */
  private readonly unsaved = inject(UnsavedTexts);
  private readonly userId = inject(AuthSessionService).user()?.id;

  protected readonly recentSessions = computed(() => (this.sessions.data() ?? []).slice(0, SHOWN_SESSIONS));
  protected readonly timerDisplay = computed(() => stopwatchText(this.stopwatch.elapsedSeconds()));
  protected readonly goalShare = computed(() => {
    const done = (this.stats.data()?.todaySeconds ?? 0) + this.stopwatch.elapsedSeconds();
    return Math.min(1, done / Math.max(1, this.settings.dailyGoalMinutes() * 60));
  });
  protected readonly formatTime = lengthText;
  protected readonly glyph = subjectGlyph;

  constructor() {
    this.settings.ensureStudyPrefs();
    effect(() => {
      const session = this.stats.data()?.activeSession;
      if (session) untracked(() => this.showLeftOpen(session));
    });
    effect(() => {
      const ended = this.sessions.data() ?? [];
      untracked(() => {
        if (ended.some(({ id }) => id === this.activeSession()?.id)) this.leaveSession(); // in another tab
      });
    });
    // The next letter typed here would otherwise replace what was noted in another tab.
    this.reloadOn
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.sessionNotes.update(notes => this.keptNotes() || notes));
  }

  protected startSession() {
    const { id, name } = this.selectedSubject() ?? {};
    this.starting.run(this.study.startSession(id, name), {
      done: session => {
        if (session.id === this.activeSession()?.id) return; // the totals of today have shown it before
        this.sessionNotes.set('');
        this.activeSession.set(session);
        this.stopwatch.start();
      },
      failed: failure => toastRequestError(this.notifications, 'جلسه شروع نشد', failure, TRY_AGAIN),
    });
  }

  protected changeNotes(notes: string) {
    this.sessionNotes.set(notes);
    this.unsaved.keep(this.notesKey(), { notes });
  }

  protected endSession() {
    const session = this.activeSession();
    if (!session) return;
    const notes = (this.keptNotes() || this.sessionNotes()).trim() || undefined;
    this.ending.run(this.study.endSession(session.id, notes, this.stopwatch.elapsedSeconds()), {
      done: () => this.leaveSession(),
      failed: failure => toastRequestError(this.notifications, 'جلسه بسته نشد', failure, TRY_AGAIN),
    });
  }

  private leaveSession() {
    this.ending.cancel(); // its answer may be lost, and the next session needs the button
    this.unsaved.drop(this.notesKey());
    this.activeSession.set(null);
    this.sessionNotes.set('');
    this.stopwatch.reset();
  }

  private showLeftOpen(session: OpenSession) {
    if (this.activeSession() || session.isInRoom) return;
    this.activeSession.set(session);
    this.sessionNotes.set(this.keptNotes());
    const now = Date.now() - (this.serverTime.aheadMs() ?? 0);
    this.stopwatch.start(Math.floor((now - Date.parse(session.startedAt)) / 1000));
  }

  private keptNotes(): string {
    return this.unsaved.get<{ notes: string }>(this.notesKey())?.notes ?? '';
  }

  private notesKey(): string {
    return `${this.userId}/session/${this.activeSession()?.id}`;
  }
}
