/*
 * Ties the three activity tabs to the timers, the music player and the parts that are loaded
 * later. A tap on a tab goes through selectTab, which waits for a paint, while the tab query
 * parameter and a logged day go straight to openTab. Two signals hold the tab: chosenTab is what
 * the tab bar marks, activeTab is what has been opened. The providers live on the component, so
 * the page and its children share one instance of each, and these end with the page.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  inputBinding,
  outputBinding,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, NavigationEnd, Router, RouterLink } from '@angular/router';
import { filter, skip } from 'rxjs';
import { afterPaint } from '#app/core/after-paint';
import { newDay } from '#app/core/new-day';
import { MoodToneStore } from '#app/features/mood/mood-tone-store';
import { FocusMusicPlayer } from '#app/features/music/focus-music-player';
import { FocusPlayer } from '#app/features/music/focus-player/focus-player';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { SplashController } from '#app/core/splash-controller';
import { mainContentOf } from '#app/shared/motion/scrolling';
import { Fa } from '#app/shared/persian/fa';
import { SeasonFx } from '#app/shared/season/season-fx';
import { SeasonScope } from '#app/shared/season/season-scope';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { PartPlaceholder } from '#app/shared/widgets/lazy-part/part-placeholder';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { PomodoroTab } from './pomodoro-tab/pomodoro-tab';
import { StopwatchTab } from './stopwatch-tab/stopwatch-tab';
import { DayLog, type ManualDay } from './manual-entry/day-log';
import { EntryRemoval } from './manual-entry/entry-removal';
import { ManualEntry } from './manual-entry/manual-entry';
import { Notices } from './notices/notices';
import { PostSession } from './post-session/post-session';
import { Cooldown } from './shared/cooldown';
import { SavedNotice } from './shared/saved-notice';
import { TodayTotals } from './shared/today-totals';
import { SubjectList } from './subject-picker/subject-list';
import { SubjectPicker } from './subject-picker/subject-picker';

type TabId = 'focus' | 'manual' | 'live';
/**
 * The order must match tabNames and tabIcons, because tabs are chosen and marked by index: 1 is
 * the manual tab in all three.
 */
const tabs: TabId[] = ['focus', 'manual', 'live'];

/** Where the student runs the timers and logs what was studied. The timers go on without it. */
@Component({
  selector: 'app-activity',
  imports: [
    Fa,
    FocusPlayer,
    PomodoroTab,
    Icon,
    LazyPart,
    PartPlaceholder,
    StopwatchTab,
    Notices,
    RouterLink,
    SeasonFx,
    SeasonScope,
    Tabs,
  ],
  providers: [
    Cooldown,
    DayLog,
    EntryRemoval,
    FocusMusicPlayer,
    ManualEntry,
    PostSession,
    SavedNotice,
    SubjectList,
    SubjectPicker,
    TodayTotals,
  ],
  templateUrl: './activity-page.html',
  styleUrl: './activity-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ActivityPage {
  protected readonly timer = inject(ActivityTimerService);
  protected readonly player = inject(FocusMusicPlayer);
  protected readonly totals = inject(TodayTotals);
  protected readonly picker = inject(SubjectPicker);
  protected readonly postSession = inject(PostSession);
  private readonly log = inject(DayLog);
  private readonly header = viewChild.required<ElementRef<HTMLElement>>('header');

  protected readonly tabNames = ['پومودورو', 'ثبت دستی', 'تایمر زنده'];
  protected readonly tabIcons = ['timer', 'edit', 'clock'];
  protected readonly activeTab = signal<TabId>('focus');
  /** Marked at once, while the tab itself takes a moment to build. */
  private readonly chosenTab = signal<TabId>('focus');
  protected readonly tabIndex = computed(() => tabs.indexOf(this.chosenTab()));
  /**
   * Each lazy part imports the same module, which the browser loads once, so after the first
   * import the others are there without another download.
   */
  protected readonly manualTab = lazyPart(
    () => import('./lazy-parts'),
    module => module.ManualTab,
  );
  protected readonly postSessionForm = lazyPart(
    () => import('./lazy-parts'),
    module => module.PostSessionForm,
    outputBinding<ManualDay>('showLogged', day => this.showLogged(day)),
  );
  protected readonly waitingStudy = lazyPart(
    () => import('./lazy-parts'),
    module => module.WaitingStudy,
  );
  protected readonly showSettings = signal(false);
  protected readonly isFullScreen = signal(false);
  /**
   * The spread keeps what lazyPart returns and adds a close function, as the two sheets below do.
   * The kind is bound as a function and follows activeTab: 'live' on the stopwatch tab, 'pom' on
   * the other two.
   */
  protected readonly fullScreenDial = {
    ...lazyPart(
      () => import('./lazy-parts'),
      module => module.FullScreenDial,
      inputBinding('kind', () => (this.activeTab() === 'live' ? 'live' : 'pom')),
      outputBinding('exit', () => this.isFullScreen.set(false)),
      outputBinding('stop', () => this.stopLive()),
    ),
    close: () => this.isFullScreen.set(false),
  };
  protected readonly subjectSheet = {
    ...lazyPart(
      () => import('./lazy-parts'),
      module => module.SubjectSheet,
    ),
    close: () => this.picker.closePicker(),
  };
  protected readonly trackSheet = {
    ...lazyPart(
      () => import('./lazy-parts'),
      module => module.FocusTrackSheet,
    ),
    close: () => this.player.listOpen.set(false),
  };

  /**
   * takeUntilDestroyed and effect are called without an injector, so they have to run here in the
   * injection context.
   */
  constructor() {
    const route = inject(ActivatedRoute);
    // Reads the snapshot at each call, so it sees the parameter of the latest navigation. A name
    // that isn't in tabs gives undefined.
    const askedTab = () => tabs.find(tab => tab === route.snapshot.queryParamMap.get('tab'));
    this.openTab(askedTab() ?? 'focus');
    // The phone's widget may open a tab while the page is open. The first navigation is the one that opened the page.
    inject(Router)
      .events.pipe(
        filter(event => event instanceof NavigationEnd),
        skip(1),
        takeUntilDestroyed(),
      )
      .subscribe(() => {
        // Without a valid tab in the address the open one stays, whereas at the start the page
        // falls back to 'focus'.
        const tab = askedTab();
        if (tab) this.openTab(tab);
      });
    const splash = inject(SplashController);
    // Fetches the lazy parts ahead of use, but only after the splash is done, so that they don't
    // compete with the first screen.
    effect(() => {
      if (splash.done()) import('./lazy-parts').catch(() => undefined); // asked for again when one is opened
    });
    inject(MoodToneStore).load();
    inject(SubjectList).loadSubjects();
    this.totals.loadTodayStats();
    newDay.pipe(takeUntilDestroyed()).subscribe(() => {
      // Only an open list needs loading at the change of day, since openTab loads it whenever the
      // manual tab is opened.
      if (this.activeTab() === 'manual') this.log.loadManualList();
    });
  }

  /**
   * The index has to be 0 to 2, as the lookup isn't checked.
   */
  protected selectTab(index: number) {
    const tab = tabs[index]!;
    this.chosenTab.set(tab);
    afterPaint(() => {
      // Another tab may have been chosen before the paint. Tapping 1 and then 2 makes the first
      // callback stop here, and only the last choice is built.
      if (this.chosenTab() !== tab) return;
      this.openTab(tab);
      this.keepTabBarInView();
    });
  }

  protected stopLive() {
    this.isFullScreen.set(false);
    this.timer.stopLive();
  }

  /** The entries of a day, where the student can change what is in the way. */
  private showLogged(day: ManualDay) {
    // The day is chosen first because openTab asks for the list at once.
    this.log.chooseDay(day);
    this.openTab('manual');
  }

  /**
   * Sets both signals, so a tab opened from code is marked too, and a tap on another tab that
   * still waits for its paint is dropped.
   */
  private openTab(tab: TabId) {
    this.chosenTab.set(tab);
    this.activeTab.set(tab);
    if (tab === 'manual') this.log.loadManualList();
  }

  /** The new tab begins right under its name. */
  private keepTabBarInView() {
    // Scrolls back only when the header is wholly out of view. With a header of 120 pixels, a
    // position of 500 becomes 120, while 80 stays as it is.
    const header = this.header().nativeElement;
    const area = mainContentOf(header);
    if (area && area.scrollTop > header.offsetHeight) area.scrollTop = header.offsetHeight;
  }
}
