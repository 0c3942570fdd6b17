import { DestroyRef, effect, inject, signal, untracked, type WritableSignal } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import { randomId } from '#app/core/api/new-id';
import { saving, type SavingHandlers } from '#app/core/api/saving';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { isBlank, type Texts, UnsavedTexts } from './unsaved-texts';

const NEW = 'new-';
/** Before the name of what was typed and never sent. */
const TYPED = 'typed-';

/**
 * What is typed into a form. Until the server has it, it also stays on the device, where the student finds it when the
 * form is next opened: after the screen was left, the app was closed or the session ended. Make it where you may inject.
 */
export class Draft<Name extends string> {
  readonly saving = saving();
  readonly fields: Readonly<Record<Name, WritableSignal<string>>>;
  private readonly unsaved = inject(UnsavedTexts);
  private readonly form: string;
  /** What the form changes, or the new thing that it makes. */
  private thing: string;
  private isTried: boolean;
  /** What is there without having been typed since. */
  private start: Texts;
  private sent?: Texts;
  /** What was kept last, by this form or the one before it. */
  private kept?: Texts;
  private isOpen = true;
  /** Entries that were saved while another one was on its way. */
  private readonly queue: (() => void)[] = [];

  /**
   * `id` names what is changed by the form; without it the form is for a new thing. With `addsMany` whatever is typed
   * while one is being saved is the next one.
   */
  constructor(
    form: string,
    start: Record<Name, string>,
    id?: string,
    private readonly addsMany = !id,
  ) {
    this.form = `${inject(AuthSessionService).user()?.id}/${form}/`; // nobody else shall find it
    this.start = start;
    const tried = id ?? this.findWaiting('');
    this.thing = tried ?? newThing();
    this.isTried = !!tried && !!this.unsaved.get(this.form + tried);
    if (!tried) {
      // Another tab may still be writing it, which goes on with its own.
      const typed = this.findWaiting(TYPED);
      if (typed) this.unsaved.move(this.form + TYPED + typed, this.key);
    }
    this.kept = this.unsaved.get(this.key);
    const fields = Object.entries({ ...start, ...this.kept }).map(([name, text]) => [name, signal(text)]);
    this.fields = Object.fromEntries(fields) as Record<Name, WritableSignal<string>>;
    effect(() => this.keepTyped());
    inject(DestroyRef).onDestroy(() => this.isOpen && this.keepTyped());
  }

  typed(): Record<Name, string> {
    const fields = Object.entries<WritableSignal<string>>(this.fields);
    return Object.fromEntries(fields.map(([name, field]) => [name, field()])) as Record<Name, string>;
  }

  /** Whether the server lacks something that was typed or was to be saved. */
  get isUnsaved(): boolean {
    return !!this.kept;
  }

  /** The request sends what is typed now. */
  save<T>(request: Observable<T>, handlers: SavingHandlers<T>) {
    const sent = this.typed();
    const isBusy = this.saving.busy();
    if (isBusy && this.addsMany && this.sent && isSame(sent, this.sent)) return; // a double tap
    this.unsaved.drop(this.key);
    this.isTried = true;
    this.keep(sent);
    if (isBusy && !this.addsMany) return;
    this.sent = sent;
    const { thing, key } = this;
    if (this.addsMany) this.begin(newThing(), sent);
    // Counts also when the screen was left meanwhile, unlike the handlers.
    const arrived = tap<T>(() => (this.addsMany ? this.unsaved.drop(key) : this.settle(sent)));
    const send = () =>
      this.saving.run(this.unsaved.inTurn(key, request).pipe(arrived), {
        ...handlers,
        done: data => {
          handlers.done?.(data);
          this.queue.shift()?.();
        },
        failed: failure => {
          if (this.addsMany) this.takeBack(thing, sent);
          return handlers.failed?.(failure);
        },
      });
    if (!isBusy) return send();
    this.queue.push(send);
    this.clearSaved();
  }

  /** Empties what is still as it was saved, for the next entry. */
  clearSaved() {
    for (const [name, field] of Object.entries<WritableSignal<string>>(this.fields)) {
      if (field() === this.sent?.[name]) field.set('');
    }
  }

  /** Empties the form, which is for another new thing from now on. */
  clear() {
    this.unsaved.drop(this.key);
    for (const field of Object.values<WritableSignal<string>>(this.fields)) field.set('');
    this.begin(newThing(), this.typed());
  }

  /** Looks among these whenever they are loaded, and says when it was found. To be called where you may inject. */
  watch(stored: () => readonly { id: string }[], found = () => {}) {
    effect(() => {
      const things = stored();
      untracked(() => this.lookAmong(things) && found());
    });
  }

  /**
   * A new thing whose save got no answer may be on the server all the same. The form is then for the next one, which
   * would otherwise take its place there.
   */
  lookAmong(stored: readonly { id: string }[]): boolean {
    const found = stored.find(({ id }) => id === this.newId) as Record<string, unknown> | undefined;
    if (!found || !this.isTried || this.saving.busy()) return false;
    const typed = Object.entries<string>(this.typed());
    if (typed.some(([name, text]) => text.trim() !== (found[name] ?? ''))) return false;
    this.clear();
    return true;
  }

  /** The form is no longer shown. What was not to be saved is given up. */
  close() {
    this.isOpen = false;
    if (!this.isTried) this.discard();
  }

  /** Keeps nothing on the device any more. */
  discard() {
    this.unsaved.drop(this.key);
    this.kept = undefined;
    this.isTried = false;
    this.start = this.typed();
  }

  /** Of the new thing that the form makes. It stays the same until the server is known to have that. */
  get newId(): string {
    return this.thing.slice(NEW.length);
  }

  /** From now on the form changes this, or makes a new thing. */
  protected moveTo(id?: string) {
    const { key } = this;
    this.thing = id ?? newThing();
    this.unsaved.move(key, this.key);
  }

  private get key(): string {
    return this.form + (this.isTried ? '' : TYPED) + this.thing;
  }

  private findWaiting(state: string): string | undefined {
    return this.unsaved.findWaiting(this.form + state + NEW)?.slice((this.form + state).length);
  }

  private keepTyped() {
    const typed = this.typed();
    if (isSame(typed, this.kept ?? this.start)) return;
    this.keep(typed);
    // Whoever deletes everything after a lost answer goes on with something else, which must not replace the first one.
    if (isBlank(typed) && this.thing.startsWith(NEW) && !this.saving.busy()) this.begin(newThing(), typed);
  }

  private keep(texts: Texts) {
    this.kept = isBlank(texts) ? undefined : texts;
    this.unsaved.keep(this.key, texts);
  }

  private begin(thing: string, start: Texts) {
    this.thing = thing;
    this.start = start;
    this.isTried = false;
    this.kept = undefined;
  }

  /** The server has this. */
  private settle(sent: Texts) {
    const newest = [this.typed(), this.unsaved.get(this.key) ?? sent];
    if (newest.every(texts => isSame(texts, sent))) this.discard();
  }

  /** It could not be saved, and stands in the form again unless that holds another one. */
  private takeBack(thing: string, texts: Texts) {
    const typed = this.typed();
    if (!isBlank(typed) && !isSame(typed, texts)) return;
    this.begin(thing, texts);
    this.isTried = true;
    this.kept = texts;
    for (const [name, field] of Object.entries<WritableSignal<string>>(this.fields)) field.set(texts[name]!);
  }
}

const newThing = () => NEW + randomId();

const isSame = (one: Texts, other: Texts) => Object.keys(one).every(name => one[name] === other[name]);
