/*
 * Runs the arena page and provides the one ArenaStore that its boards share. Address parameters,
 * opened notifications and clicks become calls on that store, which holds the current view and
 * period. The constructor settles the view first, and ngOnInit then starts the loading and the
 * automatic refresh. Ids that arrive as plain strings are matched against the known views and
 * periods before they reach the store.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injectable,
  type OnInit,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import type { LeaderboardEntry } from '#contract/arena';
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { NotificationLinks } from '#app/core/notifications/notification-links';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { temporary } from '#app/core/temporary';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { arenaPeriods, ArenaStore, type ArenaView, arenaViews } from './arena-store';
import { BattlesBoard } from './battles/battles-board';
import { RoomsBoard } from './rooms/rooms-board';
import { MyRankCard } from './users/my-rank-card';
import { UsersBoard } from './users/users-board';
import { Segmented } from './widgets/segmented';

const PING_MS = 700;

/** The view that was open when the arena was left, for whoever comes back to it. */
@Injectable({ providedIn: 'root' })
class LastView {
  /**
   * This sits in the root injector because the page's own store is destroyed with the page.
   */
  view: ArenaView = 'users';
}

/** Where a student stands among all others, and the battles with friends. */
@Component({
  selector: 'app-leaderboard',
  imports: [BattlesBoard, Icon, LazyPart, MyRankCard, RoomsBoard, Segmented, UsersBoard],
  providers: [ArenaStore],
  templateUrl: './leaderboard.html',
  styleUrl: './leaderboard.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Leaderboard implements OnInit {
  protected readonly store = inject(ArenaStore);
  private readonly router = inject(Router);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly user = inject(AuthSessionService).user;

  protected readonly inviting = signal(false);
  /**
   * The dynamic import keeps the sheet's code out of this page until it is needed.
   */
  protected readonly inviteSheet = lazySheet(
    () => import('./battles/battle-invite-sheet'),
    module => module.BattleInviteSheet,
    () => this.inviting.set(false),
  );
  protected readonly pinging = temporary(false, PING_MS);
  /**
   * A name of nothing but spaces is trimmed to nothing and gets the fallback too.
   */
  protected readonly name = computed(() => this.user()?.fullName?.trim() || 'شما');
  protected readonly views = computed(() => [
    { id: 'users', label: 'برترین‌ها', icon: 'trophy' },
    { id: 'tribes', label: 'اتاق‌ها', icon: 'users' },
    { id: 'battles', label: 'جنگ‌ها', icon: 'sword', badge: this.store.received().length },
  ]);
  protected readonly periods = [
    { id: 'week', label: 'هفتگی' },
    { id: 'month', label: 'ماهانه' },
    { id: 'all', label: 'همیشه' },
  ];

  constructor() {
    // The parameters are emitted at once on subscribing, so a tab in the address is applied before
    // the lines below run. A later change of the tab while the page is open arrives here as well.
    inject(ActivatedRoute)
      .queryParamMap.pipe(takeUntilDestroyed())
      .subscribe(query => this.showView(query.get('tab')));
    // Opening a notification for the address already shown changes no parameter, so the
    // subscription above would stay silent. This one therefore asks the store directly.
    inject(NotificationLinks)
      .opening.pipe(takeUntilDestroyed())
      .subscribe(address => address.startsWith('/leaderboard?tab=battles') && this.store.openAnew('battles'));
    const left = inject(LastView);
    // This comes after the parameters have been applied, so on a return by the back button the
    // remembered view wins over the tab in the address.
    if (inject(ScrollMemory).arrivedByBack()) this.showView(left.view);
    // The view is read when the page is destroyed, not now, so the last one chosen is what is
    // remembered.
    inject(DestroyRef).onDestroy(() => (left.view = this.store.view()));
  }

  ngOnInit() {
    this.store.loadMine();
    // The battles tab carries a badge with the number of received invitations, so they are needed
    // while another view is open.
    if (this.store.view() !== 'battles') this.store.loadInvites();
    this.store.startAutoRefresh();
  }

  /** Another board begins at its top. */
  protected chooseView(id: string) {
    this.showView(id);
    this.host.scrollIntoView();
  }

  private showView(id: string | null) {
    // Finding the id in the list also narrows it from a string to an ArenaView without a cast.
    // Null or an unknown tab leaves the view as it is.
    const view = arenaViews.find(known => known === id);
    if (view) this.store.setView(view);
  }

  protected setPeriod(id: string) {
    const period = arenaPeriods.find(known => known === id);
    if (period) this.store.setPeriod(period);
  }

  protected refresh() {
    this.store.refresh();
    this.pinging.show(true);
  }

  protected openProfile({ isMe, userId }: LeaderboardEntry) {
    void this.router.navigate(isMe ? ['/profile'] : ['/users', userId]);
  }
}
