import { signal } from '@angular/core';

const SOLID_AFTER = 8; // px
const TOP_AFTER = 0.12; // of the page

/** Follows how far the page is scrolled: one look for each frame, and a signal only when its answer changes. */
export class ScrollWatcher {
  private readonly _scrolled = signal(scrollY > SOLID_AFTER);
  private readonly _showTop = signal(false);
  readonly scrolled = this._scrolled.asReadonly();
  readonly showTop = this._showTop.asReadonly();

  private height = 0;
  private frame = 0;
  private progress = -1;
  private sizes?: ResizeObserver;
  private sections?: IntersectionObserver;

  /** The progress is written to the element's `--p`. */
  constructor(private readonly ring: () => HTMLElement) {}

  start() {
    this.measure();
    this.look();
    addEventListener('scroll', this.schedule, { passive: true });
    addEventListener('resize', this.resized, { passive: true });
    if (typeof ResizeObserver !== 'undefined') {
      this.sizes = new ResizeObserver(this.resized);
      this.sizes.observe(document.documentElement);
    }
    this.watchSections();
  }

  /** Loops stand still in sections that are far away: these carry the class `lp-away`. */
  watchSections() {
    if (typeof IntersectionObserver === 'undefined') return;
    this.sections ??= new IntersectionObserver(
      reports => {
        for (const { target, isIntersecting } of reports) target.classList.toggle('lp-away', !isIntersecting);
      },
      { rootMargin: '120px 0px' },
    );
    for (const section of document.querySelectorAll('.lp section, .lp footer')) {
      this.sections.observe(section);
    }
  }

  stop() {
    cancelAnimationFrame(this.frame);
    removeEventListener('scroll', this.schedule);
    removeEventListener('resize', this.resized);
    this.sizes?.disconnect();
    this.sections?.disconnect();
  }

  private readonly schedule = () => {
    this.frame ||= requestAnimationFrame(() => this.look());
  };

  private readonly resized = () => {
    this.measure();
    this.schedule();
  };

  private measure() {
    this.height = document.documentElement.scrollHeight - innerHeight;
  }

  private look() {
    this.frame = 0;
    const progress = this.height > 0 ? Math.min(1, scrollY / this.height) : 0;
    this._scrolled.set(scrollY > SOLID_AFTER);
    this._showTop.set(progress > TOP_AFTER);
    if (progress === this.progress) return;
    this.progress = progress;
    this.ring().style.setProperty('--p', String(progress));
  }
}
