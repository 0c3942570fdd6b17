import { inject, Injectable } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { afterPaint } from '#app/core/after-paint';
import { reachableIn } from '../modals/focus';
import { OpenModals } from '../modals/open-modals';

/** Focused by itself, a field would bring up a phone's keyboard. */
const FIELDS = 'input, textarea, select, [contenteditable="true"]';

/**
 * Sees that the focus is never left on the body, where nothing is read out and no key scrolls: a new screen's heading
 * takes it, and what stands in the place of something that has vanished.
 */
@Injectable({ providedIn: 'root' })
export class FocusKeeper {
  private readonly router = inject(Router);
  private readonly modals = inject(OpenModals);
  private path?: string;
  private last: HTMLElement | null = null;
  /** Where it stands, from the inside out. */
  private places: { parent: Element; index: number }[] = [];
  /** The buttons of what was open then. */
  private openers: HTMLElement[] = [];

  watch() {
    document.addEventListener('focusin', ({ target }) => this.note(target as HTMLElement));
    document.addEventListener('focusout', () => queueMicrotask(() => this.forgetWhatWasLeft()));
    new MutationObserver(() => {
      if (isLost() && this.last) afterPaint(() => this.restore());
      else if (document.activeElement?.localName === 'main') this.focusHeading();
    }).observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] });

    let before: Element | null = null;
    this.router.events.subscribe(event => {
      if (event instanceof NavigationStart) before = document.activeElement;
      if (!(event instanceof NavigationEnd)) return;
      const path = pathOf(event.urlAfterRedirects);
      if (path === this.path) return;
      this.path = path;
      afterPaint(() => this.enterScreen(before));
    });
  }

  /** A screen may have given the focus to a field of its own, or opened a dialog. */
  private enterScreen(before: Element | null) {
    const focused = document.activeElement;
    if (focused === before || !focused?.closest('main, [aria-modal="true"]')) this.focusHeading();
  }

  /** Until the heading is there, the screen itself has the focus. What is lost in an open modal stays in it. */
  private focusHeading() {
    if (isLost() && this.modals.takeFocus()) return;
    const screen = document.querySelector('main');
    const heading = screen?.querySelector('h1') ?? screen;
    if (!heading || heading === document.activeElement) return;
    heading.tabIndex = -1;
    heading.style.outline = 'none'; // nothing to press, so sighted students need no ring
    heading.focus({ preventScroll: true });
  }

  private note(focused: HTMLElement) {
    this.last = focused;
    this.openers = [...document.querySelectorAll<HTMLElement>('[aria-expanded="true"]')];
    this.places = [];
    let element: Element = focused;
    while (element.parentElement && element !== document.body) {
      const parent = element.parentElement;
      this.places.push({ parent, index: [...parent.children].indexOf(element) });
      element = parent;
    }
  }

  /** Who clicks beside everything wants nothing to have the focus. */
  private forgetWhatWasLeft() {
    if (isLost() && this.last && canHaveFocus(this.last)) this.last = null;
  }

  private restore() {
    if (!isLost() || !this.last) return;
    if (canHaveFocus(this.last)) return this.last.focus({ preventScroll: true });
    if (this.last.isConnected) return; // disabled while something is saved
    // A form that has closed took the focus with it.
    const opener = this.openers.find(each => each.ariaExpanded === 'false' && canHaveFocus(each));
    if (opener) return opener.focus({ preventScroll: true });
    for (const { parent, index } of this.places) {
      if (parent.localName === 'main') break; // its first stop is the way back
      if (parent.querySelector('main')) break; // the frame's is the link that skips it
      if (!parent.isConnected) continue;
      const successor = parent.children[index] ?? parent.lastElementChild;
      const stop = successor && reachableIn(successor as HTMLElement).find(each => !each.matches(FIELDS));
      const target = stop ?? parent.closest<HTMLElement>('[aria-modal="true"]');
      if (target) return target.focus({ preventScroll: true });
    }
    this.focusHeading();
  }
}

const pathOf = (address: string) => address.split(/[?#]/, 1)[0]!;

const isLost = () => !document.activeElement || document.activeElement === document.body;

const canHaveFocus = (element: HTMLElement) =>
  element.isConnected && element.checkVisibility() && !element.matches(':disabled');
