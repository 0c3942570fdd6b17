/*
 * Holds the state of the arena's three views and of the viewer's own rank, and sends the requests
 * behind them. Setters change the view or period signal, and an effect on those two loads what is
 * now shown. Refreshes, retries and finished invitations go through the same private load method.
 * Answers land in one section loader per kind of data, from which computed signals derive the
 * lists, ranks and gaps. The loaders, the timer and the subscription to study changes end with the
 * store's provider.
 */
import { computed, DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { tap } from 'rxjs';
import type {
  Challenge,
  ChallengeProgress,
  ChallengeStatus,
  LeaderboardWindow,
  MyRankSummary,
  RankingPeriod,
  RoomRankEntry,
} from '#contract/arena';
import { errorMessage } from '#app/core/api/error-message';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { leaderboardPeriodKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { whenPageVisible } from '#app/core/when-page-visible';
import { SocialService } from '#app/features/social/social-service';
import { StudyChanges } from '#app/features/study/study-changes';
import { nextRankGap } from './arena-rules';
import { SectionLoader } from './section-loader';

/** `tribes` are the study rooms. */
export const arenaViews = ['users', 'tribes', 'battles'] as const;
export type ArenaView = (typeof arenaViews)[number];
export const arenaPeriods: readonly RankingPeriod[] = ['week', 'month', 'all'];

/**
 * Sent with the request and also used to count the ranks between the two lists, so both must use
 * the same number. If the second list starts at rank 20, 20 - 15 - 1 = 4 people are left out.
 */
const TOP = 15;
const ABOVE = 3;
const BELOW = 2;
const REFRESH_MS = 30_000;

/**
 * Stored text that is not a known period, or none at all, falls back to the week.
 */
const storedPeriod = () =>
  arenaPeriods.find(period => period === storage.read(leaderboardPeriodKey)) ?? 'week';

interface Invitation {
  userId: string;
  name: string;
  durationDays: number;
}

/** All that one visit of the arena shows and asks for. The screen provides it. */
@Injectable()
export class ArenaStore {
  private readonly social = inject(SocialService);
  private readonly notifications = inject(NotificationCenterService);
  private readonly destroy = inject(DestroyRef);

  private readonly _view = signal<ArenaView>('users');
  private readonly _period = signal<RankingPeriod>(storedPeriod());
  private readonly _progress = signal<ReadonlyMap<string, ChallengeProgress | null>>(new Map());
  private readonly _answered = signal<ReadonlySet<string>>(new Set());
  private readonly _sending = signal(false);
  readonly view = this._view.asReadonly();
  readonly period = this._period.asReadonly();
  /** By battle. Null: it could not be had. */
  readonly progress = this._progress.asReadonly();
  /** The invitations that were answered, also while the list still has them. */
  readonly answered = this._answered.asReadonly();
  readonly sending = this._sending.asReadonly();

  readonly users = new SectionLoader<LeaderboardWindow>();
  readonly tribes = new SectionLoader<RoomRankEntry[]>();
  readonly challenges = new SectionLoader<Challenge[]>();
  readonly mine = new SectionLoader<MyRankSummary>();

  readonly top = computed(() => this.users.data()?.top ?? []);
  readonly around = computed(() => this.users.data()?.around ?? []);
  private readonly all = computed(() => [...this.top(), ...this.around()]);
  /**
   * Tries the viewer's own row first, then the rank sent with the board, then the own card. Null
   * means that none of them has a rank above zero.
   */
  readonly myRank = computed(
    () =>
      this.all().find(({ isMe }) => isMe)?.rank ||
      positive(this.users.data()?.myRank) ||
      positive(this.mine.data()?.rank),
  );
  /**
   * Once a rank is known from one source, the others may go on loading without a placeholder. The
   * board counts here only while its view is open.
   */
  readonly rankPending = computed(
    () =>
      this.myRank() === null &&
      (this.mine.status() === 'loading' || (this.view() === 'users' && this.users.status() === 'loading')),
  );
  readonly gap = computed(() => nextRankGap(this.all()));
  /** How many stand between the first ranks and those around the viewer. */
  readonly rankGap = computed(() => Math.max(0, (this.around()[0]?.rank ?? 0) - TOP - 1));

  private readonly list = computed(() => this.challenges.data() ?? []);
  readonly active = computed(() => this.battles('active'));
  /**
   * On a pending battle `isMe` means that the viewer sent it, so the two lists never share one.
   */
  readonly received = computed(() => this.battles('pending').filter(({ isMe }) => !isMe));
  readonly sent = computed(() => this.battles('pending').filter(({ isMe }) => isMe));
  readonly completed = computed(() => this.battles('completed'));

  private readonly current = computed(() => {
    const view = this.view();
    return view === 'users' ? this.users : view === 'tribes' ? this.tribes : this.challenges;
  });
  readonly refreshing = computed(() => this.current().pending());
  /**
   * When the latest load of a view began, whether or not it succeeded.
   */
  private lastLoadAt = 0;

  constructor() {
    effect(() => {
      // These two reads are what the effect follows. Signals read during the load stay untracked,
      // otherwise its own changes could start it again.
      const [view, period] = [this.view(), this.period()];
      untracked(() => this.loadView(view, period));
    });
    whenLineIsBack(() => this.retryFailed());
    inject(StudyChanges)
      .changes.pipe(takeUntilDestroyed())
      .subscribe(() => this.loadMine());
    this.destroy.onDestroy(() => {
      for (const section of [this.users, this.tribes, this.challenges, this.mine]) section.destroy();
    });
  }

  setView(view: ArenaView) {
    this._view.set(view);
  }

  /** Loads also the view that is open already. */
  openAnew(view: ArenaView) {
    // Setting a signal to the value it has notifies nobody, so the effect would not run and the
    // load is started by hand.
    if (view === this.view()) this.retry();
    else this.setView(view);
  }

  setPeriod(period: RankingPeriod) {
    this._period.set(period);
    // Read back when the next store is created; the request itself comes from the effect.
    storage.write(leaderboardPeriodKey, period);
  }

  loadMine() {
    this.mine.load(this.social.getMyRank());
  }

  /** For the number of invitations on the tab. */
  loadInvites() {
    // Unlike a load of the battles view, this does not ask for the progress of each battle.
    this.challenges.load(this.social.getMyChallenges());
  }

  startAutoRefresh() {
    const timer = setInterval(() => this.refreshQuietly(), REFRESH_MS);
    this.destroy.onDestroy(() => clearInterval(timer));
    whenPageVisible(this.destroy, () => {
      // Timer ticks do nothing while the page is hidden. Back after 45 s, it loads at once; back
      // after 20 s, it waits for the next tick.
      if (Date.now() - this.lastLoadAt >= REFRESH_MS) this.refreshQuietly();
    });
  }

  refresh() {
    // Repeated presses send one request, and just the manual way tells the viewer of a failure
    // behind kept data.
    if (this.refreshing()) return;
    this.loadView(this.view(), this.period(), true);
    if (this.mine.status() === 'error') this.loadMine();
  }

  retry() {
    this.loadView(this.view(), this.period());
    if (this.mine.status() === 'error') this.loadMine();
  }

  private retryFailed() {
    if (this.current().status() === 'error') this.retry();
    // When battles are the open view, the line above has covered them already.
    if (this.view() !== 'battles' && this.challenges.status() === 'error') this.loadInvites();
  }

  respond(id: string, accept: boolean) {
    if (this.answered().has(id)) return;
    // Marked before the request, so a second press sends nothing. A new set is needed because a
    // signal compares references and would miss a change inside the old one.
    this._answered.update(ids => new Set(ids).add(id));
    this.social.respondToChallenge(id, accept).subscribe({
      next: () => {
        if (accept) this.toast('نبرد شروع شد', 'از همین حالا مطالعه‌ات حساب می‌شود.');
        else this.toast('دعوت رد شد', 'دعوت از فهرستت برداشته شد.');
        this.loadView('battles', this.period());
      },
      error: (failure: unknown) => {
        // The mark is taken back so that the viewer can answer again. After a success it stays, as
        // the list may still show the invitation for a while.
        this._answered.update(ids => new Set([...ids].filter(other => other !== id)));
        this.fail(errorMessage(failure, 'جواب ثبت نشد.'));
        this.loadView('battles', this.period()); // it may be answered
      },
    });
  }

  /**
   * `done` runs only after a success, so the caller can keep its form open on failure. While one
   * invitation is on its way, further calls are ignored.
   */
  sendInvite({ userId, name, durationDays }: Invitation, done: () => void) {
    if (this.sending()) return;
    this._sending.set(true);
    this.social.createChallenge(userId, name, durationDays).subscribe({
      next: () => {
        this._sending.set(false);
        this.toast('دعوت فرستاده شد', 'وقتی بپذیرد، نبرد شروع می‌شود.');
        done();
        this.loadView('battles', this.period());
      },
      error: (failure: unknown) => {
        this._sending.set(false);
        this.fail(errorMessage(failure, 'دعوت فرستاده نشد.'));
        this.loadView('battles', this.period()); // it may be there
      },
    });
  }

  private loadView(view: ArenaView, period: RankingPeriod, manual = false) {
    this.lastLoadAt = Date.now();
    // Handed to the loader for a failure that leaves the old data in sight; automatic loads pass
    // none and stay silent.
    const onKept = manual
      ? () => this.notifications.toast('تازه نشد', 'اینترنت را بررسی کنید و دوباره امتحان کنید.', 'warning')
      : undefined;
    const options = { manual, onKept };
    if (view === 'users') {
      this.users.load(this.social.getLeaderboardWindow(period, 'xp', TOP, ABOVE, BELOW), period, options);
    } else if (view === 'tribes') {
      this.tribes.load(this.social.getRoomLeaderboard(period), period, options);
    } else {
      // Progress is requested as soon as the list arrives, without holding the list back.
      const battles = this.social.getMyChallenges().pipe(tap(list => this.loadProgress(list)));
      this.challenges.load(battles, '', options);
    }
  }

  private refreshQuietly() {
    // Skips hidden pages and requests still open. After an error it also stays quiet, leaving the
    // next try to the viewer or to the returning connection.
    if (document.hidden || this.refreshing() || this.current().status() === 'error') return;
    this.loadView(this.view(), this.period());
  }

  /**
   * One request for each active battle. A failure stores null for that battle alone, and since
   * every answer copies the latest map, they may arrive in any order.
   */
  private loadProgress(battles: readonly Challenge[]) {
    for (const { id, status } of battles) {
      if (status !== 'active') continue;
      const take = (progress: ChallengeProgress | null) =>
        this._progress.update(known => new Map(known).set(id, progress));
      this.social.getChallengeProgress(id).subscribe({ next: take, error: () => take(null) });
    }
  }

  private battles(status: ChallengeStatus) {
    return this.list().filter(battle => battle.status === status);
  }

  private toast(title: string, body: string) {
    this.notifications.toast(title, body, 'success');
  }

  private fail(message: string) {
    this.notifications.toast('انجام نشد', message, 'error');
  }
}

/**
 * Turns 0, negative and undefined into null, so that the `||` and null checks on the viewer's rank
 * agree on what unknown means.
 */
const positive = (rank: number | undefined) => (rank && rank > 0 ? rank : null);
