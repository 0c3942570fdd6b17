import { DestroyRef, inject, Injectable } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { ActivityTimerService } from '../timer/engine/activity-timer-service';
import { VoiceCallState } from '../voice/voice-call-state';

/** Whoever has just typed goes on, also when the focus has left the field for a moment, until its form is closed. */
const TYPING_MS = 15_000;
/** A screen that was opened may still open a form of its own, or take the focus to a field. */
const ARRIVING_MS = 1_500;

/** What the student is in the middle of, when nothing may come up by itself. */
@Injectable({ providedIn: 'root' })
export class BusyState {
  private readonly timer = inject(ActivityTimerService);
  private readonly call = inject(VoiceCallState);
  private typedAt = -Infinity;
  private typedIn: Element | null = null;
  private arrivedAt = -Infinity;

  constructor() {
    const noteTyping = ({ target }: Event) => {
      this.typedAt = Date.now();
      this.typedIn = target as Element;
    };
    document.addEventListener('input', noteTyping, { capture: true, passive: true });
    const navigations = inject(Router).events.subscribe(event => {
      if (event instanceof NavigationEnd) this.arrivedAt = Date.now();
    });
    inject(DestroyRef).onDestroy(() => {
      document.removeEventListener('input', noteTyping, { capture: true });
      navigations.unsubscribe();
    });
  }

  /** `outside`: free, but not signed in or not on a screen of the app yet. */
  busyWith(): 'timer' | 'call' | 'dialog' | 'typing' | 'task' | 'arriving' | 'outside' | null {
    if (this.timer.active()) return 'timer';
    if (this.call.live()) return 'call';
    if (document.querySelector('dialog[open], [aria-modal="true"]')) return 'dialog';
    // A switch keeps the focus, too, long after it was used.
    const isTyping = document.activeElement?.matches(':read-write, select');
    if (isTyping || (this.typedIn?.isConnected && Date.now() - this.typedAt < TYPING_MS)) return 'typing';
    // An exam, a card under review, a session to be saved: what says so of itself in its template.
    if (document.querySelector('[data-undisturbed]')) return 'task';
    if (Date.now() - this.arrivedAt < ARRIVING_MS) return 'arriving';
    return document.querySelector('app-shell') ? null : 'outside';
  }
}
