/*
 * Lays out the routed sign-in pages and keeps their fields in sight while an on-screen keyboard is
 * up. Focus events, the window height and the measured inset feed signals, and from these come the
 * host's keyboard class and bottom padding. Each announcement from the flow service brings the
 * page back to the top. The data of the child route picks the kind that the lazily loaded side
 * part is bound to.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  inputBinding,
  signal,
  ViewEncapsulation,
} from '@angular/core';
import { ActivatedRoute, RouterOutlet } from '@angular/router';
import { keyboardInset, viewportWidth } from '#app/shared/motion/viewport';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { AuthFlowService } from '../auth-flow-service';
import type { PanelKind } from './auth-side';
import { revealInput } from './reveal-input';

const KEYBOARD_RISES = 320;

/** What stands around every page of the sign-in area. Its styles hold for all of them. */
@Component({
  selector: 'app-auth-frame',
  imports: [LazyPart, RouterOutlet],
  templateUrl: './auth-frame.html',
  styleUrl: './auth-frame.css',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    '[class.keyboard-open]': 'keyboardOpen()',
    '[style.padding-block-end.px]': 'inset() || null',
    '(focusin)': 'entered($event)',
    '(focusout)': 'left()',
    '(window:resize)': 'short.set(isShort())',
  },
})
export class AuthFrame {
  private readonly route = inject(ActivatedRoute);
  protected readonly announcement = inject(AuthFlowService).announcement;
  private readonly width = viewportWidth();
  protected readonly wide = computed(() => this.width() >= 900);
  protected readonly panelKind = signal<PanelKind>('login');
  /**
   * The signal itself is bound, so a later change of panelKind reaches the part without loading it
   * again.
   */
  protected readonly side = lazyPart(
    () => import('./auth-side'),
    module => module.AuthSide,
    inputBinding('kind', this.panelKind),
  );

  /** How much of the page the keyboard hides, in px. */
  protected readonly inset = keyboardInset();
  /** On a device whose keyboard is on the screen. */
  private readonly typing = signal(false);
  protected readonly isShort = () => innerHeight < 500;
  protected readonly short = signal(this.isShort());
  /**
   * Either sign is enough. An inset of 300 px opens it at once; an inset of 0 still counts when a
   * field has the focus on a touch device and the window is only 450 px high. An inset of 80 px in
   * a window 700 px high does not.
   */
  protected readonly keyboardOpen = computed(() => this.inset() > 120 || (this.typing() && this.short()));
  private blurTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    effect(() => {
      // Read only so that the effect runs again; the value itself is not used.
      this.announcement(); // another page or step
      if (scrollY > 0) scrollTo({ top: 0, behavior: 'instant' });
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(this.blurTimer));
  }

  protected pageChanged() {
    // A child route without panel data leaves the kind as it was, so the side keeps its last
    // headline.
    const kind = this.route.snapshot.firstChild?.data['panel'] as PanelKind | undefined;
    if (kind) this.panelKind.set(kind);
  }

  protected entered({ target }: Event) {
    if (!(target instanceof HTMLInputElement) || !matchMedia('(pointer: coarse)').matches) return;
    // Moving between fields fires focusout before focusin. Without this the timer set by left()
    // would end the typing state while the next field is in use.
    clearTimeout(this.blurTimer);
    this.typing.set(true);
    // The reveal measures the visible area, so it has to wait until the keyboard has taken its
    // share. It does nothing if the focus has moved on by then.
    setTimeout(() => revealInput(target), KEYBOARD_RISES);
  }

  protected left() {
    clearTimeout(this.blurTimer);
    this.blurTimer = setTimeout(() => this.typing.set(false), 200); // the focus may only go to the next field
  }
}
