import { inject, Injectable } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { SignOutHooks } from '../session/sign-out-hooks';
import { nearestKey, restoreScroll, type ScrollPosition, scrollPositionOf } from './scroll-position';

const REMEMBERED = 30;

/** Puts a page back to where it was scrolled when the user returns to it by the browser's back. */
@Injectable({ providedIn: 'root' })
export class ScrollMemory {
  private readonly router = inject(Router);
  private readonly saved = new Map<string, ScrollPosition>();
  private scroller: HTMLElement | null = null;
  private back = false;
  private lastPath?: string;
  /** The key of what was last tapped on the page that is shown. */
  private opened: string | null = null;
  private stop = () => {};

  constructor() {
    inject(SignOutHooks).register(() => this.saved.clear());
    this.router.events.subscribe(event => {
      if (event instanceof NavigationStart) this.leave(event);
      else if (event instanceof NavigationEnd) this.arrive(event.urlAfterRedirects);
    });
  }

  /** The frame's scrolling element, or null when it goes. */
  attach(scroller: HTMLElement | null) {
    this.stop();
    this.scroller?.removeEventListener('click', this.noteTap, true);
    this.scroller = scroller;
    scroller?.addEventListener('click', this.noteTap, { capture: true, passive: true });
    delete this.lastPath;
    this.arrive(this.router.url); // the navigation that brought the frame had ended before
  }

  /** Screens keep what they had loaded when it is true. */
  arrivedByBack(): boolean {
    return this.back;
  }

  /** For what takes a list's place on the same page. Returns what leads back to where the list was. */
  keepPlace(): () => void {
    const { scroller } = this;
    if (!scroller) return () => {};
    const position = { ...scrollPositionOf(scroller), opened: this.opened };
    scroller.scrollTop = 0;
    return () => {
      this.stop();
      this.stop = restoreScroll(scroller, position);
    };
  }

  private readonly noteTap = (tap: Event) => (this.opened = nearestKey(tap.target));

  private leave({ navigationTrigger }: NavigationStart) {
    this.back = navigationTrigger === 'popstate';
    if (!this.scroller) return;
    const address = this.router.url;
    this.saved.delete(address);
    this.saved.set(address, { ...scrollPositionOf(this.scroller), opened: this.opened });
    if (this.saved.size > REMEMBERED) this.saved.delete(this.saved.keys().next().value!);
  }

  private arrive(address: string) {
    this.opened = null; // not before: on the way here a guard may have sent the user elsewhere
    const [path = ''] = address.split(/[?#]/, 1);
    if (path === this.lastPath || !this.scroller) return;
    this.lastPath = path;
    this.stop();
    const position = this.back ? this.saved.get(address) : undefined;
    if (position && (position.top > 0 || position.opened)) this.stop = restoreScroll(this.scroller, position);
    else this.scroller.scrollTop = 0;
  }
}
