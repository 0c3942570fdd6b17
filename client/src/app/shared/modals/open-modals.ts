import { inject, Injectable } from '@angular/core';
import { keepTabInside } from './focus';
import { ModalCounter } from './modal-counter';

export interface OpenModal {
  readonly element: HTMLElement;
  /** What had the focus before, and gets it back. */
  openedFrom: HTMLElement | null;
  takeFocus(): void;
  /** False when only its own buttons close it. */
  askToClose(): boolean;
}

/** The open modals, as they lie on each other. Only the uppermost can be used, and the page behind rests. */
@Injectable({ providedIn: 'root' })
export class OpenModals {
  private readonly counter = inject(ModalCounter);
  /** The uppermost comes last. */
  private modals: { modal: OpenModal; level: number }[] = [];

  constructor() {
    document.addEventListener('keydown', event => this.onKey(event));
  }

  open(modal: OpenModal) {
    this.counter.enter();
    this.modals.push({ modal, level: levelOf(modal.element) });
    this.modals.sort((one, other) => one.level - other.level);
    this.arrange();
  }

  close(closed: OpenModal) {
    this.counter.leave();
    this.modals = this.modals.filter(({ modal }) => modal !== closed);
    for (const { modal } of this.modals) {
      if (closed.element.contains(modal.openedFrom)) modal.openedFrom = closed.openedFrom;
    }
    this.enableTopOnly();
    const focused = document.activeElement;
    const isLost = !focused || focused === document.body || closed.element.contains(focused);
    if (isLost && closed.openedFrom?.isConnected) closed.openedFrom.focus({ preventScroll: true });
    this.arrange();
  }

  /** Gives the focus to the uppermost. False when none is open. */
  takeFocus(): boolean {
    this.top()?.takeFocus();
    return !!this.top();
  }

  isCovered(modal: OpenModal): boolean {
    return this.modals.some(open => open.modal === modal) && this.top() !== modal;
  }

  private top(): OpenModal | undefined {
    return this.modals.at(-1)?.modal;
  }

  private arrange() {
    this.enableTopOnly();
    const top = this.top();
    lockPageScroll(!!top);
    if (top && !top.element.contains(document.activeElement)) top.takeFocus();
  }

  private enableTopOnly() {
    const top = this.top();
    for (const { modal } of this.modals) modal.element.inert = !modal.element.contains(top!.element);
  }

  private onKey(event: KeyboardEvent) {
    const top = this.top();
    if (!top || event.defaultPrevented || event.isComposing) return;
    if (event.key === 'Tab') keepTabInside(top.element, event);
    if (event.key !== 'Escape') return;
    event.preventDefault();
    top.askToClose();
  }
}

/** How high it lies, by the outermost layer around it. */
function levelOf(element: HTMLElement): number {
  if (element.closest('dialog, [popover]')) return Infinity;
  let level = 0;
  for (let layer: Element | null = element; layer; layer = layer.parentElement) {
    level = Number(getComputedStyle(layer).zIndex) || level;
  }
  return level;
}

/** Keeps the page behind from scrolling, without taking away the room of its scroll bar. */
function lockPageScroll(isHeld: boolean) {
  const { style, clientWidth } = document.documentElement;
  if (isHeld === (style.overflow === 'hidden')) return;
  style.scrollbarGutter = isHeld && innerWidth > clientWidth ? 'stable' : '';
  style.overflow = isHeld ? 'hidden' : '';
}
