import { DestroyRef, Directive, effect, ElementRef, inject, input } from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { borrowFocus, keepTabInside } from './focus';
import { keyboardInset } from '../motion/viewport';

/**
 * Makes its host the place where everything happens: it takes the focus, keeps it, gives it back at the end, and
 * stays above the phone's keyboard (`--keyboard`, in its styles). With a function, Escape and the phone's back
 * button call it.
 */
@Directive({
  selector: '[modalPanel]',
  host: {
    tabindex: '-1',
    'aria-modal': 'true',
    '[inert]': 'covered()',
    '[style.--keyboard.px]': 'keyboard()',
    '(window:resize)': 'showFocused()',
    '(keydown)': 'keepTabInside($event)',
    '(keydown.escape)': 'dismiss()',
  },
})
export class ModalPanel {
  readonly modalPanel = input<(() => void) | ''>('');
  /** Something else lies above it. */
  readonly covered = input(false);
  protected readonly keyboard = keyboardInset();
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    const stopListening = inject(NativeBridgeService).onBack(() => this.dismiss());
    inject(DestroyRef).onDestroy(stopListening);
    borrowFocus(() => (this.covered() ? null : this.host));
    effect(() => {
      if (this.keyboard()) this.showFocused();
    });
  }

  protected keepTabInside(event: KeyboardEvent) {
    keepTabInside(this.host, event);
  }

  protected dismiss(): boolean {
    const act = this.modalPanel();
    if (act) act();
    return !!act;
  }

  /** The keyboard has come, which may have covered what is being typed. */
  protected showFocused() {
    const field = this.host.querySelector(':is(input, textarea):focus');
    requestAnimationFrame(() => field?.scrollIntoView({ block: 'center' }));
  }
}
