/*
 * Holds one short message at a time and shows it for as long as its length needs. The service
 * keeps the text and whether it is shown, and the component only draws them. A new message
 * replaces the one before it.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { errorMessage, isUnauthorized } from '#app/core/api/error-message';

const SHORTEST_MS = 2400;
const MS_PER_LETTER = 70;

/** The screen's own short messages. */
@Injectable()
export class SettingsToasts {
  readonly text = signal('');
  readonly shown = signal(false);
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    // A pending timer would otherwise still fire after the screen is gone.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  show(text: string) {
    // Without this, the timer of the earlier message would hide the new one too soon.
    clearTimeout(this.timer);
    this.text.set(text);
    this.shown.set(true);
    // A text of 50 letters stays for 3500 ms, while one of 20 would get 1400 and is raised to
    // 2400. Hiding leaves the text in place.
    this.timer = setTimeout(() => this.shown.set(false), Math.max(SHORTEST_MS, text.length * MS_PER_LETTER));
  }

  /** An ended session is told elsewhere. */
  fail(failure: unknown) {
    if (!isUnauthorized(failure)) this.show(errorMessage(failure, 'ذخیره نشد.'));
  }
}

@Component({
  selector: 'app-settings-toast',
  template: '<p role="status" [class.shown]="toasts.shown()">{{ toasts.text() }}</p>',
  styleUrl: './settings-toast.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SettingsToast {
  protected readonly toasts = inject(SettingsToasts);
}
