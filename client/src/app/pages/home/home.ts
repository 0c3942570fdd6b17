/*
 * Gathers what the home page's cards need and starts the loading of it. Today's stats are asked
 * for here and again whenever study changes are announced; the goal and the progress come from
 * shared services. Seconds flow from the stats into minutes, and from there into the share sheet,
 * whose code is fetched lazily. The sheet gets live signals, so it can be opened before the stats
 * have arrived and fill in later.
 */
import { ChangeDetectionStrategy, Component, computed, inject, inputBinding, signal } from '@angular/core';
import { loading, wasLost } from '#app/core/api/loading';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { MagnetService } from '#app/features/magnets/magnet-service';
import { MagnetStrip } from '#app/features/magnets/strip/magnet-strip';
import { MoodPrompt } from '#app/features/mood/mood-prompt/mood-prompt';
import { MoodToneStore } from '#app/features/mood/mood-tone-store';
import { GamificationProgressService } from '#app/features/study/gamification-progress-service';
import { StudyChanges } from '#app/features/study/study-changes';
import { StudyService } from '#app/features/study/study-service';
import { LazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { AiCoachTeaser } from './ai-coach-teaser/ai-coach-teaser';
import { RoomsWidget } from './rooms-widget/rooms-widget';
import { StudySummaryCard } from './study-summary-card/study-summary-card';
import { TodaySessionsCard } from './today-sessions/today-sessions-card';
import { TodayStatBoxes } from './today-stat-boxes/today-stat-boxes';
import { UsernamePrompt } from './username-prompt/username-prompt';

/** What today looks like, and the way to study with one tap. */
@Component({
  selector: 'app-home',
  imports: [
    AiCoachTeaser,
    LazyPart,
    MagnetStrip,
    MoodPrompt,
    RoomsWidget,
    StudySummaryCard,
    TodaySessionsCard,
    TodayStatBoxes,
    UsernamePrompt,
  ],
  templateUrl: './home.html',
  styleUrl: './home.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Home {
  private readonly study = inject(StudyService);
  private readonly settings = inject(UserSettingsService);
  private readonly progressService = inject(GamificationProgressService);

  /**
   * Created in a field initializer, where `inject` may still be called.
   */
  private readonly stats = loading({
    ask: () => this.study.getTodayStats(),
    reloadOn: inject(StudyChanges).changes,
  });
  /** What was refused stays unknown; what a bad line has lost is asked for again. */
  protected readonly statsReady = computed(() => {
    // Data counts as ready, and so does a failure that wasn't a lost connection, since no better
    // answer is on its way. After a lost one this stays false and whoever waits goes on waiting.
    const failure = this.stats.failure();
    return this.stats.data() !== undefined || (!!failure && !wasLost(failure));
  });
  /**
   * 0 also stands for "not known yet", so read it together with `statsReady`.
   */
  protected readonly todaySeconds = computed(() => this.stats.data()?.todaySeconds ?? 0);
  /**
   * Whole minutes only: 3599 seconds are 59.
   */
  protected readonly todayMinutes = computed(() => Math.floor(this.todaySeconds() / 60));
  /**
   * Undefined until the study settings are there, which the summary card tells apart from a goal
   * of 0.
   */
  protected readonly goalMinutes = computed(() => this.settings.study()?.dailyGoalMinutes);
  protected readonly progress = this.progressService.progress;

  protected readonly sharing = signal(false);
  /**
   * Module, class and closing callback, then the inputs. The bindings take the signals themselves,
   * not their values, so an open sheet follows later changes.
   */
  protected readonly shareCard = lazySheet(
    () => import('./share-card/share-card-modal'),
    module => module.ShareCardModal,
    () => this.sharing.set(false),
    inputBinding('todayMinutes', this.todayMinutes),
    inputBinding('statsReady', this.statsReady),
  );

  constructor() {
    // `load` hands back an observable. Its result is read through the service's `progress` signal,
    // so the subscription needs no handler.
    this.progressService.load().subscribe();
    inject(MagnetService).load();
    inject(MoodToneStore).load();
    this.settings.ensureStudyPrefs();
  }

  protected openShare() {
    this.sharing.set(true);
  }
}
