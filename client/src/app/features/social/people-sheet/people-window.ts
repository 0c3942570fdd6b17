import { computed, signal } from '@angular/core';
import type { Observable, Subscription } from 'rxjs';
import type { UserSearchRow } from '#contract/social';

export const PAGE_SIZE = 50;
/** Pages that are drawn at a time. */
const DRAWN_PAGES = 4;
/** Pages that need not be asked for again. */
const KEPT_PAGES = 60;
/** How close to the uppermost page the one above it is fetched, in px. */
const FETCH_AHEAD_PX = 120;
/** Between two pages, in px. */
export const GAP = 4;

export type PageLoader = (page: number, size: number) => Observable<UserSearchRow[]>;

interface Page {
  page: number;
  items: UserSearchRow[];
}

/**
 * A few consecutive pages of a list of people, however long that is. What was drawn before and after them is known by
 * its height, so that nothing moves on the screen.
 */
export class PeopleWindow {
  private readonly _pages = signal<readonly Page[]>([]);
  readonly pages = this._pages.asReadonly();
  readonly loadingDown = signal(false);
  readonly loadingUp = signal(false);
  /** The last fetch downward. */
  readonly failed = signal(false);
  /** There may be more people after these. */
  private readonly moreBelow = signal(true);
  private readonly started = signal(false);
  /** Of the pages that were drawn before, by their numbers. */
  private readonly heights = signal<ReadonlyMap<number, number>>(new Map());
  /** How many people each page had that was ever fetched. */
  private readonly counts = signal<ReadonlyMap<number, number>>(new Map());
  private readonly cache = new Map<number, UserSearchRow[]>();
  private load!: PageLoader;
  private running?: Subscription | undefined;
  private offset = 0;

  private readonly first = computed(() => this.pages()[0]?.page ?? 1);
  private readonly last = computed(() => this.pages().at(-1)?.page ?? 0);
  readonly empty = computed(
    () => this.started() && !this.pages().length && !this.loadingDown() && !this.failed(),
  );
  readonly hasMore = computed(() => this.moreBelow() && this.pages().length > 0);
  readonly shown = computed(() => sum(this.counts(), () => true));
  readonly spaceAbove = computed(() => sum(this.heights(), page => page < this.first()));
  readonly spaceBelow = computed(() => sum(this.heights(), page => page > this.last()));

  /** `heightOf` measures a drawn page. */
  constructor(private readonly heightOf: (page: number) => number) {}

  /** Begins another list. An answer to the old one that is still on its way changes nothing. */
  start(load: PageLoader) {
    this.stop();
    this.load = load;
    this.cache.clear();
    this._pages.set([]);
    this.heights.set(new Map());
    this.counts.set(new Map());
    this.moreBelow.set(true);
    for (const flag of [this.started, this.failed, this.loadingDown, this.loadingUp]) flag.set(false);
    this.loadDown();
  }

  stop() {
    this.running?.unsubscribe();
  }

  loadDown() {
    if (this.loadingDown() || this.loadingUp()) return;
    const page = this.last() + 1;
    this.failed.set(false);
    this.loadingDown.set(true);
    const settle = () => {
      this.loadingDown.set(false);
      this.started.set(true);
    };
    this.fetch(
      page,
      items => {
        settle();
        if (items.length < PAGE_SIZE) this.moreBelow.set(false);
        if (!items.length) return;
        if (this.pages().length >= DRAWN_PAGES) this.evict('top');
        this._pages.update(pages => [...pages, { page, items }]);
      },
      () => {
        settle();
        this.failed.set(true);
      },
    );
  }

  scrolledTo(offset: number) {
    this.offset = offset;
    const above = this.first() - 1;
    if (above < 1 || offset > this.spaceAbove() + FETCH_AHEAD_PX) return;
    this.loadUp(offset < this.spaceAbove() ? Math.min(this.pageAt(offset), above) : above);
  }

  /** The page just above, or one far above to which somebody has scrolled fast. */
  private loadUp(page: number) {
    if (this.loadingUp() || this.loadingDown()) return;
    this.loadingUp.set(true);
    this.fetch(
      page,
      items => {
        this.loadingUp.set(false);
        if (!items.length) return;
        const isFar = page < this.first() - 1;
        while (this.pages().length >= (isFar ? 1 : DRAWN_PAGES)) this.evict('bottom');
        this._pages.update(pages => [{ page, items }, ...pages]);
        this.scrolledTo(this.offset);
      },
      () => this.loadingUp.set(false), // the next scroll tries again
    );
  }

  private fetch(page: number, done: (items: UserSearchRow[]) => void, failed: () => void) {
    const kept = this.cache.get(page);
    if (kept) return done(kept);
    this.running = this.load(page, PAGE_SIZE).subscribe({
      next: items => {
        this.cache.set(page, items);
        if (this.cache.size > KEPT_PAGES) this.cache.delete(this.cache.keys().next().value!);
        this.counts.update(counts => new Map(counts).set(page, items.length));
        done(items);
      },
      error: failed,
    });
  }

  private evict(side: 'top' | 'bottom') {
    const gone = this.pages().at(side === 'top' ? 0 : -1)!;
    this.heights.update(heights => new Map(heights).set(gone.page, this.heightOf(gone.page) + GAP));
    this._pages.update(pages => pages.filter(page => page !== gone));
    if (side === 'bottom') this.moreBelow.set(true);
  }

  private pageAt(offset: number): number {
    let end = 0;
    for (let page = 1; page < this.first(); page++) {
      end += this.heights().get(page) ?? 0;
      if (end > offset) return page;
    }
    return Math.max(1, this.first() - 1);
  }
}

function sum(figures: ReadonlyMap<number, number>, counts: (page: number) => boolean): number {
  return [...figures].reduce((total, [page, figure]) => total + (counts(page) ? figure : 0), 0);
}
