/*
 * Runs the page where people are searched and explored. What is typed goes into store.query at
 * once, and after a short pause the cleaned text becomes store.activeQuery, which stands for the
 * search itself. The store outlives the page, so a return by the back button can show the old
 * lists, while any other arrival starts from the address. Each change of search or filter is
 * written back to the address. The page also provides FollowRequests and FollowTaps, which its
 * inbox and rows share.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { gradeNames, studyTrackNames } from '#contract/rules/school';
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { UserSearchStore } from '#app/features/social/user-search-store';
import { SearchField } from '#app/shared/forms/search-field/search-field';
import { Fa } from '#app/shared/persian/fa';
import { cleanSearchQuery, isMeaningfulQuery } from '#app/shared/persian/search-text';
import { loadRecentSearches, pushRecentSearch, saveRecentSearches } from '#app/shared/search/recent-searches';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { FilterSelect } from './filter-select/filter-select';
import { FollowInbox } from './follow-inbox/follow-inbox';
import { FollowRequests } from './follow-inbox/follow-requests';
import { FollowTaps } from './follow-taps';
import { PeopleEnd } from './people-end/people-end';
import { PeoplePlaceholder } from './people-end/people-placeholder';
import { UserRow } from './user-row/user-row';

const DEBOUNCE_MS = 320;
/** So many rows of a page come in one after the other, the rest with the last of them. */
const LAST_STEP = 10;
const PAGE = 20;
/** What the Tab key passes between the box and the recent searches, and these. */
const ON_THE_WAY = ':is(.bar, .chips, app-follow-inbox, .recents) :focus-visible';

@Component({
  selector: 'app-search',
  imports: [
    EmptyState,
    Fa,
    FilterSelect,
    FollowInbox,
    Icon,
    PeopleEnd,
    PeoplePlaceholder,
    SearchField,
    UiButton,
    UserRow,
  ],
  templateUrl: './search.html',
  styleUrl: './search.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  providers: [FollowRequests, FollowTaps],
  host: { '(focusin)': 'focusCame($event)', '(focusout)': 'focusWent($event)' },
})
export class Search {
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly store = inject(UserSearchStore);
  protected readonly taps = inject(FollowTaps);
  protected readonly requests = inject(FollowRequests);
  protected readonly grades = gradeNames;
  protected readonly tracks = studyTrackNames;

  /** Somebody is in the box, or on the way from there to the recent searches by the Tab key. */
  protected readonly focused = signal(false);
  /**
   * Read from storage once. Later changes go into this signal first and are then saved.
   */
  protected readonly recents = signal(loadRecentSearches());
  protected readonly showRequests = signal(false);
  /** The rows come in one after the other, except on the way back. */
  protected readonly animate: boolean;

  protected readonly typing = computed(() => !!this.store.query().trim());
  /**
   * Something is typed, but what remains after cleaning is not enough to search for.
   */
  protected readonly tooShort = computed(
    () => this.typing() && !isMeaningfulQuery(cleanSearchQuery(this.store.query())),
  );
  protected readonly showRecents = computed(
    () => this.focused() && !this.typing() && this.recents().length > 0,
  );
  /**
   * Decided by the text in the box and not by activeQuery, so the view turns to the search during
   * the pause before it starts.
   */
  protected readonly active = computed(() => (this.typing() ? this.store.search : this.store.explore));
  private waiting?: ReturnType<typeof setTimeout>;

  constructor() {
    // Coming back alone is not enough: the store must still hold fresh results, or the page begins
    // anew.
    const isBack = inject(ScrollMemory).arrivedByBack() && this.store.hasFresh();
    this.animate = !isBack;
    if (!isBack) this.begin();
    // Only ever opens the inbox. When keepAddress then drops the parameter, this runs again
    // without it and leaves the inbox open.
    this.route.queryParamMap
      .pipe(takeUntilDestroyed())
      .subscribe(query => query.has('requests') && this.showRequests.set(true)); // from a notification
    // Navigating from the constructor would cancel the navigation that is bringing this page up.
    afterNextRender(() => this.keepAddress()); // a navigation is still running
    inject(DestroyRef).onDestroy(() => {
      // A search still waiting would otherwise start, and navigate, after the page is gone.
      clearTimeout(this.waiting);
      this.store.leave();
    });
  }

  /**
   * Fills the store from the address. The store is cleared first because it may still hold an
   * earlier visit.
   */
  private begin() {
    const { store } = this;
    const query = this.route.snapshot.queryParamMap;
    // The address can hold anything, so a name outside the list becomes the empty value, which
    // means no filter.
    const oneOf = (names: readonly string[], name: string | null) => names.find(each => each === name) ?? '';
    store.clear();
    store.grade.set(oneOf(gradeNames, query.get('grade')));
    store.field.set(oneOf(studyTrackNames, query.get('field')));
    const sought = cleanSearchQuery(query.get('q'));
    // A usable text is set in both signals and so is searched without the pause. Anything else
    // starts the exploring instead.
    if (isMeaningfulQuery(sought)) {
      store.query.set(sought);
      store.activeQuery.set(sought);
    } else store.exploreStarted.set(true);
  }

  /**
   * The box itself turns focused on. Another element only keeps it on, and only if focus was
   * already there and came by keyboard, since :focus-visible does not match a button clicked with
   * the mouse.
   */
  protected focusCame({ target }: FocusEvent) {
    const place = target as HTMLElement;
    this.focused.update(focused => place.matches('input') || (focused && place.matches(ON_THE_WAY)));
  }

  protected focusWent({ relatedTarget }: FocusEvent) {
    // When focus goes nowhere, or out of the window, relatedTarget is null. The host doesn't
    // contain null, so this counts as leaving too.
    if (!this.host.contains(relatedTarget as HTMLElement | null)) this.focused.set(false);
  }

  /**
   * Every key drops the waiting search and starts the 320 ms anew, so only the last text of a
   * quick run is searched. A text too short to search leaves the results at once, without the
   * pause.
   */
  protected type(text: string) {
    clearTimeout(this.waiting);
    this.store.query.set(text);
    const sought = cleanSearchQuery(text);
    if (isMeaningfulQuery(sought)) this.waiting = setTimeout(() => this.search(sought), DEBOUNCE_MS);
    else this.leaveSearch();
  }

  /** Enter: at once, and the phone's keyboard goes. */
  protected submit(field: EventTarget | null) {
    if (!(field instanceof HTMLInputElement)) return; // the button that clears it
    clearTimeout(this.waiting);
    const sought = cleanSearchQuery(this.store.query());
    if (isMeaningfulQuery(sought)) {
      this.search(sought);
      // Must come after the search, as remember stores activeQuery and not what stands in the box.
      this.remember();
    }
    field.blur();
  }

  /**
   * Does what typing and Enter would do together, without the pause. Taking focus away also hides
   * the recent searches.
   */
  protected pickRecent(text: string) {
    clearTimeout(this.waiting);
    this.store.query.set(text);
    this.search(text);
    this.remember();
    (document.activeElement as HTMLElement | null)?.blur();
  }

  protected clearRecents() {
    this.recents.set([]);
    saveRecentSearches([]);
  }

  /**
   * Keeps only a text that was really searched. While exploring, activeQuery is empty and nothing
   * is stored.
   */
  protected remember() {
    const query = this.store.activeQuery();
    if (!query) return;
    this.recents.update(recents => pushRecentSearch(recents, query));
    saveRecentSearches(this.recents());
  }

  /**
   * An empty value is a choice of its own and removes the filter, while a field left out keeps the
   * old one. That is why this tests with ?? and not with ||.
   */
  protected filter(change: { grade?: string; field?: string }) {
    const { grade, field, exploreStarted } = this.store;
    grade.update(old => change.grade ?? old);
    field.update(old => change.field ?? old);
    exploreStarted.set(true);
    this.keepAddress();
  }

  /**
   * Counts anew for every page of 20 rows, so rows loaded later don't wait for all those above
   * them. Row 5 and row 25 both get step 5, and row 13 gets 10.
   */
  protected readonly stepOf = (index: number) => Math.min(index % PAGE, LAST_STEP);

  /**
   * The same text again changes nothing, unless the last attempt failed: then Enter or a recent
   * search serves as a retry.
   */
  private search(sought: string) {
    const { activeQuery, search } = this.store;
    if (sought !== activeQuery()) {
      activeQuery.set(sought);
      this.keepAddress();
    } else if (search.phase() === 'error') search.reload();
  }

  /**
   * Emptying activeQuery ends the search, and the explore list is started in case the page was
   * opened straight on a search.
   */
  private leaveSearch() {
    this.store.activeQuery.set('');
    this.store.exploreStarted.set(true);
    this.keepAddress();
  }

  /** The address tells what is shown, without a way back through every search. */
  private keepAddress() {
    const { activeQuery, grade, field } = this.store;
    // With merge, null takes a parameter out of the address, and those not named here stay. The
    // requests parameter always goes, so a reload doesn't open the inbox again.
    void this.router.navigate([], {
      relativeTo: this.route,
      queryParams: {
        q: activeQuery() || null,
        grade: grade() || null,
        field: field() || null,
        requests: null,
      },
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
  }
}
