/*
 * Ties the shared room list to the controls around it: tabs, search, chips, sheets and the pull to
 * refresh. The filter lives in RoomListState, and the tab, the chips and the text for an empty
 * list are computed from it, so handlers change the filter and the view follows. A join code in
 * the address opens the code sheet, and closing that sheet cleans the address. Creating a room or
 * joining by code both end in the student's own rooms. What ngOnInit attaches to shared services
 * is released again when the page is destroyed.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  inputBinding,
  type OnInit,
  outputBinding,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { loading } from '#app/core/api/loading';
import { readCode } from '#app/core/navigation/invite-guards';
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { PresenceService } from '#app/features/rooms/presence/presence-service';
import { faNumber } from '#app/features/rooms/room-display';
import { defaultRoomFilter } from '#app/features/rooms/room-filter';
import { RoomListState } from '#app/features/rooms/room-list-state';
import { RoomsApi } from '#app/features/rooms/rooms-api';
import { ActiveRoomSession } from '#app/features/rooms/session/active-room-session';
import { StudyRoomClient } from '#app/features/rooms/study-room-client';
import { foldPersianText } from '#app/shared/persian/search-text';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { activeFilters, commonTags, filterLabel, isSameChoice, withoutFilter } from './active-filters';
import type { FilterChoice } from './controls/filter-sheet';
import { RoomSearch } from './controls/room-search';
import { type RoomTab, RoomTabs } from './controls/room-tabs';
import { DailyRoomCard } from './daily-room-card/daily-room-card';
import { RoomGrid } from './grid/room-grid';
import { RoomsHero } from './hero/rooms-hero';
import { PullGesture } from './pull-gesture';
import { RoomOpener } from './room-opener';

const OFFERED_TAGS = 8;
const LONGEST_CODE = 24;

/** All study rooms: the student looks for one, goes in, or makes one. */
@Component({
  selector: 'app-rooms-list',
  imports: [DailyRoomCard, Icon, LazyPart, RoomGrid, RoomSearch, RoomsHero, RoomTabs],
  providers: [RoomOpener],
  templateUrl: './rooms-list.html',
  styleUrl: './rooms-list.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomsListPage implements OnInit {
  private readonly api = inject(RoomsApi);
  private readonly client = inject(StudyRoomClient);
  private readonly roomSession = inject(ActiveRoomSession);
  private readonly presence = inject(PresenceService);
  private readonly phone = inject(NativeBridgeService);
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly destroy = inject(DestroyRef);
  protected readonly list = inject(RoomListState);
  protected readonly entrance = inject(RoomOpener);

  /** The list is shown as it was left. */
  protected readonly restored = inject(ScrollMemory).arrivedByBack() && this.list.loaded();
  /** As the filter of the list, which outlives this screen. */
  protected readonly tab = computed<RoomTab>(() => (this.list.filter().mine ? 'mine' : 'explore'));
  /**
   * One signal for all three, so opening one sheet replaces another and two are not open together.
   */
  protected readonly sheet = signal<'create' | 'code' | 'filter' | null>(null);
  /** From the address. */
  protected readonly joinCode = signal<string | null>(null);
  protected readonly daily = loading({ ask: () => this.api.getDailyRoomStatus() });
  /**
   * Asked again whenever the hub reports a new invitation, which keeps the count current while the
   * page is open.
   */
  private readonly invited = loading({
    ask: () => this.api.getMyInvitations(),
    reloadOn: this.client.invitationReceived$,
  });
  protected readonly invitations = computed(() => this.invited.data()?.length ?? 0);
  protected readonly notice = signal<string | null>(null);
  /**
   * Counts as 0 as long as no presence is known.
   */
  protected readonly studying = computed(() => this.presence.presence()?.studying ?? 0);

  protected readonly faNumber = faNumber;
  protected readonly chips = computed(() => activeFilters(this.list.filter()));
  protected readonly filterLabel = computed(() => filterLabel(this.chips().length));
  /**
   * Taken from the rooms loaded so far, so the offer can change as the list grows or is filtered.
   */
  protected readonly offeredTags = computed(() => commonTags(this.list.items(), OFFERED_TAGS));

  /**
   * The student's own rooms come first: with mine set, the hint is about joining or making a room
   * even if a search text is there too. A search of spaces only counts as none.
   */
  protected readonly empty = computed(() => {
    const { mine, q } = this.list.filter();
    if (mine) {
      return { title: 'هنوز عضو اتاقی نیستید.', hint: 'یک اتاق بسازید یا در بخش کاوش یکی پیدا کنید.' };
    }
    if (q.trim()) return { title: 'اتاقی با این نام پیدا نشد.', hint: '' };
    return { title: 'اتاقی پیدا نشد.', hint: 'فیلترها را تغییر دهید یا خودتان یک اتاق بسازید.' };
  });

  /**
   * Each sheet is fetched by a dynamic import, apart from the page's own code. The bindings get
   * the signals themselves and not their values, so an open sheet sees later changes. Fields are
   * set up from top to bottom, so this one must stay below list, joinCode, sheet and offeredTags,
   * which it reads at once.
   */
  protected readonly sheets = {
    create: lazySheet(
      () => import('#app/features/rooms/create-room-sheet/create-room-sheet'),
      module => module.CreateRoomSheet,
      () => this.sheet.set(null),
      outputBinding('saved', () => this.onCreated()),
    ),
    code: lazySheet(
      () => import('#app/features/rooms/invite-sheet/invite-sheet'),
      module => module.InviteSheet,
      () => this.closeCodeSheet(),
      inputBinding('initialCode', this.joinCode),
      outputBinding('joined', () => this.onJoinedByCode()),
    ),
    filter: lazySheet(
      () => import('./controls/filter-sheet'),
      module => module.FilterSheet,
      () => this.sheet.set(null),
      inputBinding('filter', this.list.filter),
      inputBinding('offeredTags', this.offeredTags),
      outputBinding<FilterChoice>('applied', choice => this.applyFilters(choice)),
    ),
  };

  /**
   * Has to be made in a field, because inject works only while the component is being constructed.
   * The gesture gets list.refreshing as a function, so it can ask for the current state at the
   * time of a touch. Listening starts only in ngOnInit.
   */
  protected readonly gesture = new PullGesture(
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement,
    this.list.refreshing,
    () => {
      this.list.refresh();
      this.entrance.announcement.set('در حال به‌روزرسانی');
    },
  );

  ngOnInit() {
    this.readNotice();
    // The parameters are replayed on subscribing, so a page opened with ?join shows the sheet at
    // once, and a link followed while the page is open does so too. The DestroyRef is handed over
    // because ngOnInit runs outside the injection context.
    this.route.queryParamMap
      .pipe(takeUntilDestroyed(this.destroy))
      .subscribe(query => this.openLink(query.get('join')));
    this.list.ensureLoaded();
    void this.client.connectHub();

    // Set here and taken back on destroy, since the session outlives the page and would otherwise
    // still count it as attached.
    this.roomSession.pageAttached.set(true);
    const release = this.presence.watch();
    const stopPulling = this.gesture.listen();
    // Undoes what was started above: the presence watch, the touch listeners and the attached
    // mark.
    this.destroy.onDestroy(() => {
      release();
      stopPulling();
      this.roomSession.pageAttached.set(false);
    });
  }

  protected create() {
    void this.phone.tap();
    this.sheet.set('create');
  }

  protected openInvites() {
    void this.router.navigateByUrl('/invite');
  }

  protected selectTab(tab: RoomTab) {
    // Tapping the current tab must not patch the filter, as the patch for mine would also reset
    // the chosen filters.
    if (tab === this.tab()) return;
    // Going to mine puts these five back to their defaults, so a filter left from exploring can't
    // hide the student's own rooms. The search text is not part of the patch. Going back to
    // explore only turns mine off.
    const { sort, hasCapacity, voiceEnabled, category, tags } = defaultRoomFilter;
    const isMine = tab === 'mine';
    this.list.patchFilter(
      isMine ? { mine: true, sort, hasCapacity, voiceEnabled, category, tags } : { mine: false },
    );
  }

  protected clearSearch() {
    this.list.setSearch('');
    this.list.restart();
  }

  /**
   * The sheet closes in any case, but the list is patched only for a real change. Tags a, b
   * against b, a are the same choice and cause no new loading.
   */
  private applyFilters(choice: FilterChoice) {
    this.sheet.set(null);
    if (!isSameChoice(this.list.filter(), choice)) this.list.patchFilter(choice);
  }

  /**
   * The key is one that activeFilters gave to a chip, and withoutFilter turns it into the patch
   * that undoes just this filter.
   */
  protected removeChip(key: string) {
    this.list.patchFilter(withoutFilter(this.list.filter(), key));
  }

  private onCreated() {
    this.sheet.set(null);
    this.entrance.announcement.set('اتاق ساخته شد');
    this.showMine();
  }

  private onJoinedByCode() {
    this.closeCodeSheet();
    this.entrance.announcement.set('به اتاق پیوستید');
    this.showMine();
  }

  /** The code leaves the address too, or a reload would open the sheet again. */
  private closeCodeSheet() {
    this.sheet.set(null);
    // A sheet that was opened by hand has no code from the address, so no navigation is needed.
    if (!this.joinCode()) return;
    this.joinCode.set(null);
    // An empty set of parameters drops the whole query, and replaceUrl leaves no step back to the
    // link. The parameters then arrive once more without join, which openLink ignores, so the
    // sheet stays closed.
    void this.router.navigate([], { relativeTo: this.route, queryParams: {}, replaceUrl: true });
  }

  /**
   * selectTab does nothing when mine is already shown, so the list is restarted directly there.
   * Otherwise the new or joined room would be missing until the next load.
   */
  private showMine() {
    if (this.tab() === 'mine') this.list.restart();
    else this.selectTab('mine');
  }

  /** The page of a room says here why the student had to leave it. */
  private readNotice() {
    // The state hangs on the navigation only while it is running. Once it has ended, the browser's
    // history entry still holds it.
    const state = this.router.currentNavigation()?.extras.state ?? (history.state as object | null);
    // History state is untyped and may come from any navigation, so the notice is read as unknown
    // and used only if it is a text with something in it.
    const notice = (state as { roomsNotice?: unknown } | null)?.roomsNotice;
    if (typeof notice === 'string' && notice) this.notice.set(notice);
  }

  /**
   * Only a missing parameter is ignored: ?join without a value still opens the sheet. The text is
   * folded before readCode checks it, and the code is set before the sheet opens, so the sheet
   * starts with it.
   */
  private openLink(code: string | null) {
    if (code === null) return;
    this.joinCode.set(readCode(foldPersianText(code), LONGEST_CODE));
    this.sheet.set('code');
  }
}
