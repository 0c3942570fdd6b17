import { DestroyRef, effect, inject, signal, type WritableSignal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type Observable, tap } from 'rxjs';
import { type NewId, randomId } from '#app/core/api/new-id';
import { saving, type SavingHandlers } from '#app/core/api/saving';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { Outbox } from './outbox';
import { isBlank, type Texts, UnsavedTexts } from './unsaved-texts';

const NEW = 'new-';
const ID_LENGTH = randomId().length;

/**
 * What is typed into a form about one thing, a new one unless it has an id. It also stays on the device, where the
 * student finds it when the form is next opened: after the screen was left, the app was closed or the session ended.
 * Once a new thing is to be saved, the `Outbox` sees to it. Make it where you may inject.
 */
export class Draft<Name extends string> {
  readonly saving = saving();
  readonly fields: Readonly<Record<Name, WritableSignal<string>>>;
  protected readonly outbox = inject(Outbox);
  private readonly unsaved = inject(UnsavedTexts);
  private readonly form: string;
  /** Under which the text stays on the device. */
  protected key: string;
  /** What is there without having been typed since. */
  private start: Texts;
  /** What was kept last, by this form or the one before it. */
  private kept?: Texts;
  /** The server may have the thing already. */
  private isTried: boolean;
  /** What the thing was when it was tried, until there is an answer. */
  private tried?: string | undefined;
  /** Who waits for what was sent without an answer, by its id. */
  private readonly waiting = new Map<string, (data: never) => void>();

  constructor(form: string, start: Record<Name, string>, id?: string) {
    this.form = `${inject(AuthSessionService).user()?.id}/${form}/`; // nobody else shall find it
    this.start = start;
    const typed = this.unsaved.waiting(this.form).filter(key => key.includes(id ?? NEW));
    this.key = typed.at(-1) ?? this.keyOf(id);
    this.isTried = typed.length > 0;
    this.kept = this.unsaved.get(this.key);
    const fields = Object.entries<string>(start).map(([name, text]) => [
      name,
      signal(this.kept?.[name] ?? text),
    ]);
    this.fields = Object.fromEntries(fields) as Record<Name, WritableSignal<string>>;
    // Another tab that is writing it goes on, and here the next one begins.
    if (!id) this.unsaved.claim(this.key, () => this.become(start));
    effect(() => this.keepTyped());
    inject(DestroyRef).onDestroy(() => this.keepTyped());
    this.outbox.arrived.pipe(takeUntilDestroyed()).subscribe(({ id, data }) => {
      const done = this.waiting.get(id);
      if (!done) return;
      this.waiting.delete(id);
      this.saving.clear();
      done(data as never);
    });
  }

  typed(): Record<Name, string> {
    const fields = Object.entries<WritableSignal<string>>(this.fields);
    return Object.fromEntries(fields.map(([name, field]) => [name, field()])) as Record<Name, string>;
  }

  /** Whether something was typed that was not to be saved yet, or could not be. */
  get isUnsaved(): boolean {
    return !!this.kept;
  }

  /** `ask` gives the request for what is typed now. One that makes something takes the `newId`. */
  save<T>(ask: (newId: NewId) => Observable<T>, handlers: SavingHandlers<T>) {
    this.keepTyped();
    if (this.saving.busy()) return;
    const sent = this.typed();
    const { key } = this;
    const request = this.prepare(ask, handlers);
    // Counts also when the screen was left meanwhile, unlike the handlers.
    const settle = () => {
      this.tried = undefined; // whatever was typed since belongs to the same thing
      const newest = [this.typed(), this.unsaved.get(this.key) ?? sent];
      if (newest.every(texts => isSame(texts, sent))) this.discard();
    };
    this.saving.run(this.unsaved.sending.take(key, request).pipe(tap(settle)), handlers);
  }

  /** Gives up what is typed, but for what is just being sent. */
  discard() {
    this.unsaved.drop(this.key);
    if (!this.saving.busy()) this.outbox.giveUp(this.id);
    this.kept = undefined;
    this.start = this.typed();
  }

  /** From now on the form changes this, or makes a new thing. */
  protected moveTo(id?: string) {
    const { key } = this;
    this.key = this.keyOf(id);
    this.unsaved.move(key, this.key);
  }

  /** Tells what was tried from the next thing, which is typed over it. */
  protected identity(): string {
    return JSON.stringify(this.typed());
  }

  protected prepare<T>(ask: (newId: NewId) => Observable<T>, { done }: SavingHandlers<T>): Observable<T> {
    if (this.tried && this.tried !== this.identity() && this.key.includes(NEW)) {
      this.moveTo();
      this.isTried = false;
    }
    this.tried = this.identity();
    const { id, key: draft, isTried: isEdited } = this;
    const texts = this.typed();
    const request = ask({ post: (url, body) => this.outbox.post({ id, draft, texts, isEdited }, url, body) });
    if (done) this.waiting.set(id, done);
    this.isTried = true;
    this.start = texts;
    this.kept = this.unsaved.get(draft);
    return request;
  }

  /** From now on the form holds these texts of a new thing, or of one that was tried before. */
  protected become(texts: Texts, tried?: string) {
    this.key = tried ?? this.keyOf();
    this.isTried = !!tried;
    this.start = texts;
    this.kept = this.unsaved.get(this.key);
    for (const [name, field] of Object.entries<WritableSignal<string>>(this.fields)) field.set(texts[name]!);
    this.tried = tried && this.identity();
  }

  /** Of a new thing. */
  private get id(): string {
    return this.key.slice(-ID_LENGTH);
  }

  private keyOf(id = NEW + randomId()): string {
    return this.form + id;
  }

  private keepTyped() {
    const typed = this.typed();
    if (isSame(typed, this.kept ?? this.start)) return;
    this.kept = isBlank(typed) ? undefined : typed;
    this.unsaved.keep(this.key, typed);
    if (!isBlank(typed) || !this.key.includes(NEW) || this.saving.busy()) return;
    this.outbox.giveUp(this.id); // whoever deletes everything goes on with something else
    this.become(typed);
  }
}

export const isSame = (one: Texts, other: Texts) => Object.keys(one).every(name => one[name] === other[name]);
