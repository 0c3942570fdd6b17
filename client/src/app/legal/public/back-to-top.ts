/*
 * Shows or hides a button by watching a sentinel element at the top of the page instead of
 * listening to scrolling. After the first render `watch` picks the sentinel, and the observer's
 * reports then drive `shown`. The observer, and a sentinel made here, are released on destruction.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  inject,
  signal,
} from '@angular/core';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Floats in the corner of a long page once its beginning is out of sight. */
@Component({
  selector: 'app-back-to-top',
  imports: [Icon],
  templateUrl: './back-to-top.html',
  styleUrl: './back-to-top.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class BackToTop {
  private readonly destroy = inject(DestroyRef);
  protected readonly shown = signal(false);

  constructor() {
    // Waits for the browser, since the document isn't available when rendering on a server.
    afterNextRender(() => this.watch());
  }

  protected goUp() {
    scrollTo({ top: 0, behavior: prefersReducedMotion() ? 'instant' : 'smooth' });
  }

  private watch() {
    const sentinel = document.getElementById('top') ?? this.ownSentinel();
    // Without an observer the position is unknown, so the button stays visible for good.
    if (typeof IntersectionObserver === 'undefined') {
      this.shown.set(true);
      return;
    }
    // The margin extends the viewport 220px upwards: a sentinel made here still intersects after
    // 100px of scrolling, but not after 300px. Of several queued reports only the last is current.
    const observer = new IntersectionObserver(reports => this.shown.set(!reports.at(-1)!.isIntersecting), {
      rootMargin: '220px 0px 0px',
    });
    observer.observe(sentinel);
    this.destroy.onDestroy(() => observer.disconnect());
  }

  private ownSentinel(): HTMLElement {
    const sentinel = document.createElement('span');
    sentinel.ariaHidden = 'true';
    sentinel.style.cssText = 'position: absolute; top: 0; width: 1px; height: 1px';
    document.body.prepend(sentinel);
    // The sentinel sits in the body, outside the component's own element, so Angular wouldn't
    // remove it.
    this.destroy.onDestroy(() => sentinel.remove());
    return sentinel;
  }
}
