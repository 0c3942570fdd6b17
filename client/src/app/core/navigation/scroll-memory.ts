/* eslint-disable @typescript-eslint/no-unused-vars -- the members first, what they do comes next */
import { Injectable } from '@angular/core';

/** Puts a page back to where it was scrolled when the user returns to it by the browser's back. */
@Injectable({ providedIn: 'root' })
export class ScrollMemory {
  /** The frame's scrolling element, or null when it goes. */
  attach(_scroller: HTMLElement | null): void {}
  arrivedByBack(): boolean {
    return false;
  }
}
