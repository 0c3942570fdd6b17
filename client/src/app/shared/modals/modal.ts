import {
  afterNextRender,
  booleanAttribute,
  DestroyRef,
  Directive,
  effect,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { keyboardInset } from '../motion/viewport';
import { onBackGesture, tellsOfBack } from './back-gesture';
import { type OpenModal, OpenModals } from './open-modals';
import { TopLayer } from './top-layer';

/**
 * Makes its host the one panel that can be used while it exists: it takes the focus (`data-first-focus` names the
 * element in it), keeps it and gives it back, holds the page behind, counts as an open modal, and knows the room
 * that the phone's keyboard takes (`--keyboard`, in its styles). Escape and the phone's back button give
 * `dismiss`, on which the parent takes the panel away. A native `dialog` is opened as a modal one.
 *
 *     <section appModal role="dialog" aria-label="…" (dismiss)="close()">
 */
@Directive({
  selector: '[appModal]',
  host: {
    tabindex: '-1',
    'aria-modal': 'true',
    '[style.--keyboard.px]': 'keyboard()',
    '(window:resize)': 'showFocused()',
    '(cancel)': 'cancelledByBrowser($event)',
    '(close)': 'closedByBrowser($event)',
    '(click)': 'clicked($event)',
  },
})
export class Modal implements OpenModal {
  /** False for a panel that only its own buttons close. */
  readonly dismissible = input(true, { transform: booleanAttribute });
  /** False where the phone's back button leaves the screen, and the panel with it. */
  readonly closesOnBack = input(true, { transform: booleanAttribute });
  readonly dismiss = output();
  /** A click beside the native `dialog`, which many take for a way out. */
  readonly backdropClick = output();
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  openedFrom = document.activeElement as HTMLElement | null;
  protected readonly keyboard = keyboardInset();
  private readonly topLayer = inject(TopLayer);

  constructor() {
    const modals = inject(OpenModals);
    const destroy = inject(DestroyRef);
    const goBack = () => this.closesOnBack() && !modals.isCovered(this) && this.askToClose();
    destroy.onDestroy(inject(NativeBridgeService).onBack(goBack));
    afterNextRender(() => {
      const stopBeingDialog = this.showDialog();
      const stopWatching = stopBeingDialog && tellsOfBack() ? undefined : this.watchBackGesture(goBack);
      modals.open(this);
      destroy.onDestroy(() => {
        stopBeingDialog?.();
        stopWatching?.();
        modals.close(this);
      });
    });
    effect(() => {
      if (this.keyboard()) this.showFocused();
    });
  }

  askToClose(): boolean {
    if (this.dismissible()) this.dismiss.emit();
    return this.dismissible();
  }

  takeFocus() {
    // What the content names stands after the frame's own close button, and goes before it.
    const named = [...this.element.querySelectorAll<HTMLElement>('[data-first-focus]')];
    (named.at(-1) ?? this.element).focus({ preventScroll: true });
  }

  /** The keyboard has come, which may have covered what is being typed. */
  protected showFocused() {
    const field = this.element.querySelector(':is(input, textarea):focus');
    if (field) requestAnimationFrame(() => field.scrollIntoView({ block: 'center' }));
  }

  /** As by a phone's back gesture. Fields in the panel have an event of that name, too. */
  protected cancelledByBrowser(event: Event) {
    if (event.target !== this.element) return;
    event.preventDefault();
    this.askToClose();
  }

  protected clicked({ target }: Event) {
    if (target === this.element && this.element.localName === 'dialog') this.backdropClick.emit();
  }

  /** The browser may insist. Yet it is for the parent to take the dialog away. */
  protected closedByBrowser({ target }: Event) {
    if (target !== this.element) return;
    openDialog(this.element);
    this.askToClose();
  }

  private watchBackGesture(goBack: () => void): (() => void) | undefined {
    return this.closesOnBack() && this.dismissible() ? onBackGesture(goBack) : undefined;
  }

  /** Returns what ends it. */
  private showDialog(): (() => void) | undefined {
    if (this.element.localName !== 'dialog') return undefined;
    openDialog(this.element);
    this.takeFocus();
    this.topLayer.enterDialog(this.element);
    return () => this.topLayer.leaveDialog(this.element);
  }
}

function openDialog(element: HTMLElement) {
  const dialog = element as HTMLDialogElement;
  if (typeof dialog.showModal === 'function') dialog.showModal();
  else dialog.open = true;
}
