import { DestroyRef, effect, inject, signal, type WritableSignal } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import { saving, type SavingHandlers } from '#app/core/api/saving';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { type Texts, UnsavedTexts } from './unsaved-texts';

const NEW = 'new-';

/**
 * What is typed into a form. From the first try to save it until the server has it, it also stays on the device,
 * where the student finds it when the form is next opened: after the screen was left, the app was closed or the
 * session ended. The end of the session counts as such a try. Make it where you may inject.
 */
export class Draft<Name extends string> {
  readonly saving = saving();
  readonly fields: Readonly<Record<Name, WritableSignal<string>>>;
  private readonly unsaved = inject(UnsavedTexts);
  private readonly form: string;
  private key: string;
  private sent?: Texts;
  /** What was kept last, by this form or the one before it. */
  private kept?: Texts;
  private isOpen = true;

  /** `id` names what is changed by the form; without it the form is for a new thing. */
  constructor(form: string, start: Record<Name, string>, id?: string) {
    const { user } = inject(AuthSessionService);
    const student = user()?.id;
    this.form = `${student}/${form}/`; // nobody else shall find it
    this.key = id ? this.form + id : (this.unsaved.findWaiting(this.form + NEW) ?? this.newKey());
    this.kept = this.unsaved.get(this.key);
    const fields = Object.entries({ ...start, ...this.kept }).map(([name, text]) => [name, signal(text)]);
    this.fields = Object.fromEntries(fields) as Record<Name, WritableSignal<string>>;
    effect(() => {
      const typed = this.typed();
      if (this.kept && !isSame(typed, this.kept)) this.keep(typed);
    });
    inject(DestroyRef).onDestroy(() => {
      const typed = this.typed();
      if (this.isOpen && user()?.id !== student && !isSame(typed, start)) this.keep(typed);
    });
  }

  typed(): Record<Name, string> {
    const fields = Object.entries<WritableSignal<string>>(this.fields);
    return Object.fromEntries(fields.map(([name, field]) => [name, field()])) as Record<Name, string>;
  }

  /** Whether the server lacks something that was to be saved, or was typed since. */
  get isUnsaved(): boolean {
    return !!this.kept;
  }

  /** The request sends what is typed now. */
  save<T>(request: Observable<T>, handlers: SavingHandlers<T>) {
    const sent = this.typed();
    this.keep(sent);
    if (this.saving.busy()) return;
    this.sent = sent;
    // Counts also when the screen was left meanwhile, unlike the handlers.
    const arrived = tap<T>(() => {
      const newest = [this.typed(), this.unsaved.get(this.key) ?? sent];
      if (newest.every(texts => isSame(texts, sent))) this.discard();
    });
    this.saving.run(this.unsaved.inTurn(this.key, request).pipe(arrived), handlers);
  }

  /** Empties what is still as it was saved, for the next entry. */
  clearSaved() {
    for (const [name, field] of Object.entries<WritableSignal<string>>(this.fields)) {
      if (field() === this.sent?.[name]) field.set('');
    }
  }

  /** The form is no longer shown. What was not to be saved is given up. */
  close() {
    this.isOpen = false;
  }

  /** Keeps nothing on the device any more. */
  discard() {
    this.kept = undefined;
    this.unsaved.drop(this.key);
  }

  /** Of the new thing that the form makes. It stays the same until the server is known to have that. */
  protected get newId(): string {
    return this.key.slice((this.form + NEW).length);
  }

  /** From now on the form changes this, or makes a new thing. */
  protected moveTo(id?: string) {
    const key = id ? this.form + id : this.newKey();
    this.unsaved.move(this.key, key);
    this.key = key;
  }

  private keep(texts: Texts) {
    this.kept = texts;
    this.unsaved.keep(this.key, texts);
  }

  private newKey(): string {
    return this.form + NEW + crypto.randomUUID();
  }
}

const isSame = (one: Texts, other: Texts) => Object.keys(one).every(name => one[name] === other[name]);
