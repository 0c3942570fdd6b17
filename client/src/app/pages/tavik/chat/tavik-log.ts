/*
 * Shows the conversation and decides when it scrolls. `onScroll` keeps `atBottom` up to date;
 * while that is true, a ResizeObserver on the content holds the view at the end as an answer
 * grows. A new question scrolls down wherever the student was. With no messages it shows the
 * greeting and the starters, which it has loaded when it is created.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';
import { CoachFigure } from '#app/shared/widgets/coach-figure/coach-figure';
import { Icon } from '#app/shared/widgets/icon/icon';
import { TavikChatStore } from './tavik-chat-store';
import { TavikMessage } from './tavik-message';
import { type StarterChip, TavikStarterSuggestions } from './tavik-starter-suggestions';

/** In px: who is nearer to the end reads the newest message. */
const NEAR_END = 72;
const GREETING_FADES_MS = 240;

/** The conversation, which follows its newest message as long as the student stays at its end. */
@Component({
  selector: 'tavik-log',
  imports: [CoachFigure, Icon, TavikMessage],
  templateUrl: './tavik-log.html',
  styleUrl: './tavik-log.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TavikLog {
  protected readonly store = inject(TavikChatStore);
  protected readonly starters = inject(TavikStarterSuggestions);
  protected readonly placeholders = [0, 1, 2, 3];

  protected readonly atBottom = signal(true);
  protected readonly isEmpty = computed(() => this.store.messages().length === 0);
  /** It stays for a moment to fade out. */
  protected readonly greeting = signal(untracked(this.isEmpty));

  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');

  constructor() {
    this.starters.load();
    const destroyed = inject(DestroyRef);
    // The observed elements exist only after the first render. Without ResizeObserver the log just
    // doesn't follow a growing answer.
    afterNextRender(() => {
      if (typeof ResizeObserver === 'undefined') return;
      const observer = new ResizeObserver(() => {
        const { nativeElement } = this.scroller();
        if (this.atBottom() && !this.isEmpty()) nativeElement.scrollTop = nativeElement.scrollHeight;
      });
      observer.observe(this.content().nativeElement);
      destroyed.onDestroy(() => observer.disconnect());
    });

    effect(onCleanup => {
      // An emptied chat brings the greeting back at once; the first message removes it after the
      // delay. The cleanup drops that timer if the chat is emptied again in between, or it would
      // hide a greeting that has just returned.
      if (this.isEmpty()) return this.greeting.set(true);
      const timer = setTimeout(() => this.greeting.set(false), GREETING_FADES_MS);
      onCleanup(() => clearTimeout(timer));
    });
    effect(() => {
      const last = this.store.messages().at(-1);
      // A retried question counts too when it is the last one, as its state returns to 'ok'.
      // `untracked` keeps what `scrollToEnd` reads from rerunning the effect.
      if (last?.role === 'user' && last.state === 'ok') untracked(() => this.scrollToEnd(true));
    });
  }

  protected scrollToEnd(smooth: boolean) {
    // Set before the scrolling, so that the observer follows from now on. The frame gives the new
    // message time to be drawn, otherwise `scrollHeight` would be the old one.
    this.atBottom.set(true);
    requestAnimationFrame(() => {
      const { nativeElement } = this.scroller();
      const behavior = smooth && !prefersReducedMotion() ? 'smooth' : 'instant';
      nativeElement.scrollTo?.({ top: nativeElement.scrollHeight, behavior });
    });
  }

  /**
   * With a height of 1000 and 600 of it visible, a `scrollTop` of 340 leaves 60 and counts as the
   * end; 320 leaves 80 and doesn't.
   */
  protected onScroll({ scrollHeight, scrollTop, clientHeight }: HTMLElement) {
    this.atBottom.set(scrollHeight - scrollTop - clientHeight < NEAR_END);
  }

  /**
   * A built-in starter has no suggestion behind it, so it is sent as plain text and not tracked as
   * a tapped suggestion.
   */
  protected start({ suggestion, text }: StarterChip) {
    if (suggestion) this.store.sendSuggestion(suggestion);
    else this.store.send(text);
  }
}
