import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  inputBinding,
  linkedSignal,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationCancel, NavigationEnd, NavigationError, Router, RouterLink } from '@angular/router';
import { afterPaint } from '#app/core/after-paint';
import { TavikApiService } from '#app/features/tavik/tavik-api-service';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { currentUrl } from '#app/core/navigation/current-url';
import { dockEntries, moreSheetEntries } from '../navigation/destinations';

const START = 2;
const MORE = 4;
const COACH = '/tavik';

/** The main navigation of phones: a dock at the lower edge, and a sheet with everything that it has no room for. */
@Component({
  selector: 'app-bottom-nav',
  imports: [Icon, LazyPart, RouterLink],
  templateUrl: './bottom-nav.html',
  styleUrl: './bottom-nav.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class BottomNav {
  private readonly router = inject(Router);
  protected readonly currentUrl = currentUrl();
  protected readonly entries = dockEntries;
  private readonly api = inject(TavikApiService);
  protected readonly moreLinks = computed(() =>
    moreSheetEntries.map(entry =>
      entry.route === COACH ? { ...entry, soon: this.api.status()?.launched === false } : entry,
    ),
  );

  protected readonly sheetOpen = signal(false);
  protected readonly moreSheet = lazySheet(
    () => import('./more-sheet'),
    ({ MoreSheet }) => MoreSheet,
    () => this.sheetOpen.set(false),
    inputBinding('entries', this.moreLinks),
    inputBinding('currentUrl', this.currentUrl),
  );
  /** What else it shows need not hold up the first screen. */
  protected readonly isPainted = signal(false);
  protected readonly occasionBadge = lazyPart(
    () => import('./occasion-badge'),
    module => module.OccasionBadge,
  );
  protected readonly starting = signal(false);
  protected readonly startActive = computed(() => this.currentUrl().startsWith('/activity'));
  /** The dock answers a tap at once, not when the screen has come. */
  private readonly nextUrl = computed(() => {
    const navigation = this.router.currentNavigation();
    return navigation ? String(navigation.finalUrl ?? navigation.extractedUrl) : this.currentUrl();
  });
  protected readonly slot = computed(() => {
    const url = this.nextUrl();
    if (url.startsWith('/activity')) return START;
    const entry = dockEntries.find(({ route }) => url.startsWith(route));
    const isBehindMore = this.moreLinks().some(({ route, soon }) => !soon && url.startsWith(route));
    return entry?.slot ?? (isBehindMore ? MORE : null);
  });

  /** Where the pill stands, also while it is faded out. */
  protected readonly glidePos = linkedSignal<number | null, number>({
    source: this.slot,
    computation: (slot, previous) => slot ?? previous?.value ?? 0,
  });
  protected readonly glideVisible = computed(() => this.slot() !== null && this.slot() !== START);

  constructor() {
    this.api.ensureStatus();
    afterNextRender(() =>
      afterPaint(() => {
        this.isPainted.set(true);
        this.moreSheet.load().catch(() => undefined);
      }),
    );
    this.router.events.pipe(takeUntilDestroyed()).subscribe(event => {
      if (event instanceof NavigationEnd) this.sheetOpen.set(false);
      const isOver = [NavigationEnd, NavigationCancel, NavigationError].some(kind => event instanceof kind);
      if (isOver) this.starting.set(false);
    });
  }

  protected onStart() {
    if (!this.startActive()) this.starting.set(true);
  }
}
