/*
 * Turns the phone service's network signals into a strip that says offline, weak or back again. An
 * effect passes each new reading to read(), which decides what to show and when; show() sets the
 * mode and place, and measure() publishes the strip's size as CSS properties on the root element
 * for the rest of the layout. One timer carries the delay, the thanks and the leaving, so a newer
 * step replaces the one that was waiting.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  Injector,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { SplashController } from '#app/core/splash-controller';
import { Icon } from '#app/shared/widgets/icon/icon';
import { topStickyHeaderBottom } from './top-sticky-header-bottom';

type Issue = 'offline' | 'weak';

/** A network that is away for a moment only is not worth a word. */
const SHOW_AFTER_MS = 1_500;
const THANKS_MS = 2_500;
const LEAVING_MS = 220;
const CHECKING_MS = 500;
const SWIPE_PX = 40;
const GAP_PX = 8;

/** Says when the network is gone or too weak, and when it is back. */
@Component({
  selector: 'app-offline-banner',
  imports: [Icon],
  templateUrl: './offline-banner.html',
  styleUrl: './offline-banner.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class OfflineBanner {
  private readonly phone = inject(NativeBridgeService);
  private readonly splash = inject(SplashController);
  private readonly injector = inject(Injector);
  private readonly strip = viewChild<ElementRef<HTMLElement>>('strip');

  protected readonly mode = signal<Issue | 'back' | 'hidden'>('hidden');
  protected readonly leaving = signal(false);
  protected readonly checking = signal(false);
  protected readonly top = signal(GAP_PX);

  /**
   * The first reading isn't delayed: an app that starts without a network says so at once.
   */
  private isFirstReading = true;
  /**
   * Remembers that the user has been told of trouble, since 'back' makes sense only after that.
   * Hiding the strip by hand doesn't clear it.
   */
  private hasShownIssue = false;
  private swipeStart = 0;
  private timer?: ReturnType<typeof setTimeout>;
  private readonly sizes =
    typeof ResizeObserver === 'undefined' ? null : new ResizeObserver(() => this.measure());

  constructor() {
    effect(() => {
      const isReady = this.phone.networkReady() && this.splash.done();
      // Offline comes before weak. These signals are read even before the app is ready, but
      // nothing is shown until the network state is known and the splash is done.
      const issue = !this.phone.online() ? 'offline' : this.phone.weak() ? 'weak' : null;
      if (isReady) untracked(() => this.read(issue));
    });
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.timer);
      this.sizes?.disconnect();
      document.documentElement.style.removeProperty('--offline-bottom');
    });
  }

  /**
   * Plays the leaving phase, then hides. The strip stays away until the next reading, as nothing
   * else brings it back.
   */
  protected hide() {
    this.leaving.set(true);
    this.next(LEAVING_MS, () => this.show('hidden'));
  }

  protected async retry() {
    if (this.checking()) return;
    this.checking.set(true);
    // Waits for both, so the checking state shows for at least 500 ms even when the server answers
    // at once.
    await Promise.all([this.phone.checkServer(), new Promise(resolve => setTimeout(resolve, CHECKING_MS))]);
    this.checking.set(false);
  }

  protected startSwipe({ touches }: TouchEvent) {
    this.swipeStart = touches[0]?.clientY ?? 0;
  }

  /**
   * Only a swipe upwards hides the strip: from 100 to 59 is 41 px and enough, to 60 is not.
   * Without a touch the distance is 0.
   */
  protected endSwipe({ changedTouches }: TouchEvent) {
    const end = changedTouches[0]?.clientY ?? this.swipeStart;
    if (this.mode() !== 'hidden' && this.swipeStart - end > SWIPE_PX) this.hide();
  }

  private read(issue: Issue | null) {
    // Drops a message that was still waiting. If the network goes at 0 ms and returns at 1000, the
    // 1500 ms are never up and the user sees neither 'offline' nor 'back'.
    clearTimeout(this.timer);
    const wait = issue === 'offline' && !this.isFirstReading ? SHOW_AFTER_MS : 0;
    this.isFirstReading = false;
    if (issue) {
      this.next(wait, () => {
        this.hasShownIssue = true;
        this.show(issue);
      });
    } else if (this.hasShownIssue) {
      this.hasShownIssue = false;
      this.show('back');
      this.next(THANKS_MS, () => this.hide());
    } else {
      this.show('hidden');
    }
  }

  private show(mode: Issue | 'back' | 'hidden') {
    this.leaving.set(false);
    // Measured anew each time, as the page and its header may have changed. A header that ends at
    // 56 puts the strip at 64; without one it is at 8.
    if (mode !== 'hidden') this.top.set(topStickyHeaderBottom() + GAP_PX);
    this.mode.set(mode);
    this.sizes?.disconnect();
    // The strip is in the page only after the render, so measuring waits for it. The observer was
    // disconnected above because a new strip may be another element.
    afterNextRender({ read: () => this.measure(true) }, { injector: this.injector });
  }

  /** Tells where the strip ends, so that toasts stay below it, and what room the screen leaves it. */
  private measure(startWatching = false) {
    const strip = this.strip()?.nativeElement;
    const bottom = strip ? strip.offsetTop + strip.offsetHeight : 0;
    const { style } = document.documentElement;
    // Without a strip this is 0px, so nothing is kept free.
    style.setProperty('--offline-bottom', `${bottom}px`);
    if (strip && startWatching) this.sizes?.observe(strip);
    if (strip && strip.offsetTop < this.top()) return; // over something open, behind which the screen stays as it is
    // The screen comes back with the line, and not once more when the strip has said so.
    const room = strip && this.mode() !== 'back' ? `${bottom + 2 * GAP_PX - this.top()}px` : '0px';
    // A top beyond the bare gap means that there is a header, and that decides which of the two
    // properties gets the room; the other is set to 0px so that it isn't left twice. With the
    // strip at 64 and 40 px high, the bottom is 104 and the room 104 + 16 - 64 = 56px: the strip
    // and a gap on either side.
    const hasHeader = this.top() > GAP_PX;
    style.setProperty('--offline-main', hasHeader ? room : '0px');
    style.setProperty('--offline-page', hasHeader ? '0px' : room);
  }

  private next(wait: number, step: () => void) {
    clearTimeout(this.timer);
    this.timer = setTimeout(step, wait);
  }
}
