/*
 * Decides when to ask for a username, and keeps the state of the question while it is open. `arm`
 * starts or resumes a stored countdown, then waits for the gate to be free, and `ask` opens the
 * question under a name shared between tabs. Saving, dismissing, an answer from another tab or the
 * end of the store all lead to `close`, which also ends the hold on that name.
 */
import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { toLatinDigits } from '#contract/rules/digits';
import { isUnauthorized } from '#app/core/api/error-message';
import { saving } from '#app/core/api/saving';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { userKey, usernameDismissedKey } from '#app/core/session/storage-keys';
import { parseUserRecord } from '#app/core/session/user-record';
import { storage } from '#app/core/storage';
import { unlessInOtherTab } from '#app/core/unless-in-other-tab';
import { PromptGate } from '#app/features/prompts/prompt-gate';

const DUE_KEY = 'ketavo_username_prompt_at';
const ASK_AFTER_MS = 3.5 * 60_000;
const LONGEST = 30;
const THANKS_MS = 1600;

/** Asks once for a username, a little after the student has first come to Home. */
@Injectable()
export class UsernamePromptStore {
  private readonly session = inject(AuthSessionService);
  private readonly request = saving();
  private readonly destroy = inject(DestroyRef);
  readonly open = signal(false);
  readonly saving = this.request.busy;
  readonly error = this.request.error;
  readonly saved = signal(false);
  value = '';
  private readonly gate = inject(PromptGate);
  private timer?: ReturnType<typeof setTimeout>;
  private stopWaiting?: () => void;
  /** Lets other tabs ask again. */
  private release?: () => void;

  constructor() {
    // Storage events come from other tabs. After a save in this tab the thanks stay up until their
    // own timer ends.
    const closeIfAnswered = () => {
      if (this.isAnswered() && !this.saved()) this.close();
    };
    addEventListener('storage', closeIfAnswered);
    this.destroy.onDestroy(() => {
      removeEventListener('storage', closeIfAnswered);
      clearTimeout(this.timer);
      this.stopWaiting?.();
      this.close();
    });
  }

  /**
   * Does nothing without a user, for one who has a username, or once the question was answered or
   * dismissed.
   */
  arm() {
    const user = this.session.user();
    if (!user || user.username || this.isAnswered()) return;
    // A missing or unreadable time gives 0 or NaN, both falsy, so a new one is set. It is stored
    // so that a reload resumes the wait: coming back after two minutes leaves one and a half.
    let due = Number(storage.read(DUE_KEY));
    if (!due) {
      due = Date.now() + ASK_AFTER_MS;
      storage.write(DUE_KEY, String(due));
    }
    clearTimeout(this.timer);
    // The way to stop waiting is kept, so that the question cannot come up after the store has
    // gone.
    const ask = () => (this.stopWaiting = this.gate.whenFree(() => this.ask()));
    const wait = due - Date.now();
    if (wait <= 0) ask();
    else this.timer = setTimeout(ask, wait);
  }

  dismiss() {
    // Closing the thanks is not a refusal, so nothing is recorded then.
    if (!this.saved()) storage.write(usernameDismissedKey, '1');
    this.close();
  }

  /**
   * Lower-cases first, because capitals would otherwise be dropped: 'Sara K-12' becomes 'sarak12'.
   */
  sanitize(text: string): string {
    return toLatinDigits(text)
      .toLowerCase()
      .replace(/[^a-z0-9_]/g, '')
      .slice(0, LONGEST);
  }

  onInput(text: string) {
    this.value = this.sanitize(text);
    this.request.clear();
  }

  save() {
    // Held on to, as `value` can change while the request is under way.
    const name = this.value;
    if (!name) return this.request.fail('نام کاربری نمی‌تواند خالی باشد');
    if (name.length < 3) return this.request.fail('فقط حروف انگلیسی کوچک، عدد و _ (۳ تا ۳۰ کاراکتر)');
    this.request.run(this.session.setUsername(name), {
      fallback: 'نام کاربری ذخیره نشد. دوباره امتحان کن.',
      failed: isUnauthorized,
      done: () => {
        this.value = name; // more may have been typed meanwhile
        this.saved.set(true);
        // Uses the same timer field as the countdown, so `onDestroy` clears it too.
        this.timer = setTimeout(() => this.close(), THANKS_MS);
      },
    });
  }

  /** In one tab at a time, for as long as it is open there. */
  private ask() {
    void unlessInOtherTab('ketavo-username-question', async () => {
      // Checked again, since much may have happened during the countdown and the wait for the
      // gate.
      if (this.isAnswered() || this.destroy.destroyed) return;
      this.open.set(true);
      // Stays pending until `close` resolves it, which is what keeps the other tabs from asking.
      await new Promise<void>(release => (this.release = release));
    });
  }

  /**
   * May be called more than once: resolving a settled promise again has no effect.
   */
  private close() {
    this.open.set(false);
    this.release?.();
  }

  /** Perhaps in another tab. */
  private isAnswered = () =>
    !!storage.read(usernameDismissedKey) || !!parseUserRecord(storage.read(userKey))?.username;
}
