import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  signal,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { ViewportScroller } from '@angular/common';
import { ActivatedRoute, Router, RouterLink, Scroll } from '@angular/router';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { landingPage } from '#contract/rules/pages/landing';
import { AppConfigService } from '#app/core/config/app-config-service';
import { loadPart } from '#app/core/load-part';
import { restoreScroll } from '#app/core/navigation/scroll-position';
import { MaintenanceNotice } from '#app/legal/public/maintenance-notice';
import { setPageTags } from '#app/legal/public/page-tags';
import { Reveal } from '#app/shared/motion/reveal';
import { scrollIntoViewById } from '#app/shared/motion/scrolling';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LandingDrawer } from './drawer/landing-drawer';
import { LandingFooter } from './footer/landing-footer';
import { HomeMockup } from './home-mockup/home-mockup';
import { LandingRest } from './rest/landing-rest';
import { landingStatCards, moreThan, statTones } from './landing-stat-cards';
import { navLinks } from './nav-links';
import { ScrollWatcher } from './scroll-watcher';
import { StoreLinks } from './store-links/store-links';

/** How much of a section's beginning the bar would cover, in px. */
const BAR_HEIGHT = 84;

/** What a visitor sees first. All below the first screen comes as soon as that stands. */
@Component({
  selector: 'app-landing',
  imports: [
    HomeMockup,
    Icon,
    LandingDrawer,
    LandingFooter,
    LandingRest,
    MaintenanceNotice,
    Reveal,
    RouterLink,
    StoreLinks,
    UiButton,
  ],
  templateUrl: './landing.html',
  styleUrls: [
    '../../legal/public/front-door/page.css',
    '../../legal/public/front-door/stage.css',
    '../../legal/public/front-door/screens.css',
    './hero.css',
    './landing.css',
  ],
  encapsulation: ViewEncapsulation.None, // its parts share these styles, all of which begin with .lp
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'lp' },
})
export class Landing {
  private readonly config = inject(AppConfigService);
  protected readonly maintenance = this.config.maintenance;
  protected readonly navLinks = navLinks;
  protected readonly statTones = statTones;

  protected readonly menuOpen = signal(false);
  private readonly figures = toSignal(this.config.getLandingStats(), { initialValue: null });
  protected readonly stats = computed(() => landingStatCards(this.figures()));
  /** Who studies right now: a dash until it is known, and nothing is said of nobody. */
  protected readonly studying = computed(() => {
    const studying = this.figures()?.studying;
    return studying === undefined ? '—' : studying && moreThan(studying);
  });
  protected readonly restIsHere = signal(false);
  private readonly toTop = viewChild.required<ElementRef<HTMLElement>>('toTop');
  private readonly watcher = new ScrollWatcher(() => this.toTop().nativeElement);
  protected readonly scrolled = this.watcher.scrolled;
  protected readonly showTop = this.watcher.showTop;
  private readonly destroy = inject(DestroyRef);
  private rest?: Promise<unknown>;
  /** The section to show once it is there. */
  private awaited = inject(ActivatedRoute).snapshot.fragment;

  constructor() {
    setPageTags(landingPage);
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe(event => event instanceof Scroll && event.position && this.returnTo(event.position[1]));
    const scroller = inject(ViewportScroller);
    scroller.setOffset([0, BAR_HEIGHT]);
    this.destroy.onDestroy(() => {
      scroller.setOffset([0, 0]);
      this.watcher.stop();
    });
    afterNextRender(() => {
      this.watcher.start();
      if (this.awaited) return this.loadRest();
      const stop = whenIdle(() => this.loadRest());
      this.destroy.onDestroy(stop);
    });
  }

  protected scrollTo(id: string) {
    this.menuOpen.set(false);
    if (document.querySelector(`.lp #${id}`)) return scrollIntoViewById(id); // an icon may have the same id
    this.awaited = id;
    this.loadRest();
  }

  protected showRest() {
    this.watcher.watchSections();
    if (this.awaited) document.getElementById(this.awaited)?.scrollIntoView({ behavior: 'instant' });
    this.awaited = null;
  }

  /** By the browser's back: the page is not as long yet as when the visitor left it. */
  private returnTo(top: number) {
    this.awaited = null;
    if (top === 0) return;
    this.loadRest();
    const stop = restoreScroll(document.documentElement, { top, key: null, offset: 0, opened: null });
    this.destroy.onDestroy(stop);
  }

  /** What the template defers would be lost for good if a bad line lost its files. */
  private loadRest() {
    this.rest ??= loadPart(
      () =>
        Promise.all([
          import('./rest/landing-rest'),
          import('./footer/landing-footer'),
          import('./drawer/landing-drawer'),
          import('#app/legal/public/maintenance-notice'),
        ]),
      () => !this.destroy.destroyed,
    ).then(() => this.restIsHere.set(true));
  }

  protected goUp() {
    scrollTo({ top: 0, behavior: 'smooth' });
  }
}

/** Calls back when the first screen is done, or at the first sign that somebody wants to see more. */
function whenIdle(act: () => void): () => void {
  const signs = ['scroll', 'pointerdown', 'keydown'] as const;
  const stop = () => {
    signs.forEach(sign => removeEventListener(sign, run));
    if (idle !== undefined) cancelIdleCallback(idle);
    clearTimeout(timer);
  };
  const run = () => {
    stop();
    act();
  };
  signs.forEach(sign => addEventListener(sign, run, { passive: true }));
  const hasIdle = typeof requestIdleCallback === 'function';
  const idle = hasIdle ? requestIdleCallback(run, { timeout: 4000 }) : undefined;
  const timer = hasIdle ? undefined : setTimeout(run, 1000);
  return stop;
}
