import { computed, DestroyRef, inject, signal } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import { randomId } from '#app/core/api/new-id';
import { saving, type SavingHandlers } from '#app/core/api/saving';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { UnsavedTexts } from './unsaved-texts';

interface Kept<Form> {
  /** What was changed in the form. */
  typed: Partial<Form>;
  /** What was to be saved and had no answer, each with the key of its request. */
  tries?: { form: Form; key: string }[];
}

/**
 * A form that makes something. What is typed stays in it and on the device until the server has it or the student gives
 * it up, and is there when the form is next opened. The same text always has the same key, so that whoever saves again
 * for want of an answer has it once; a changed one is something new. Make it where you may inject.
 */
export class Draft<Form extends object> {
  readonly saving = saving();
  protected readonly unsaved = inject(UnsavedTexts);
  private readonly destroy = inject(DestroyRef);
  private readonly owner = inject(AuthSessionService).user()?.id; // nobody else shall find it
  /** What the form shows where nothing was typed. */
  protected readonly start = signal<Form>({} as Form);
  private readonly typed = signal<Partial<Form>>({});
  readonly value = computed<Form>(() => ({ ...this.start(), ...this.typed() }), { equal: isEqual });
  readonly isEdited = computed(() => !isEqual(this.value(), this.start()));
  private tries: NonNullable<Kept<Form>['tries']> = [];
  /** Begins the keys under which the texts of such forms stay on the device. */
  private place = '';
  private key = '';
  private readonly others = signal<readonly string[]>([]);
  /** What was typed here before and is still to be saved. */
  readonly offered = computed(() => this.others().findLast(key => this.differs(key)));

  constructor(
    private name: string,
    start: Form,
    private readonly isNew = true,
  ) {
    this.start.set(start);
    this.begin();
    void this.unsaved.waiting(this.place).then(keys => {
      const isOther = (key: string) => key !== this.key && !(isNew && this.unsaved.sending.has(key));
      const others = keys.filter(isOther);
      for (const key of others) if (!this.differs(key)) this.unsaved.drop(key);
      this.others.set(others);
      if (isNew && !this.isEdited()) this.restore();
    });
  }

  edit(change: Partial<Form>) {
    if (this.unsaved.sending.has(this.key)) this.beginNext();
    this.typed.update(typed => ({ ...typed, ...change }));
    this.keep();
  }

  /** Shows what is offered. What was in the form is offered in turn. */
  restore(key = this.offered()) {
    if (!key) return;
    const { typed, tries = [] } = this.unsaved.get<Kept<Form>>(key)!;
    this.keep(key);
    this.typed.set(typed);
    this.tries = tries;
    this.keep();
  }

  /** Gives up what is offered. */
  forget() {
    this.unsaved.drop(this.offered()!);
  }

  /** `ask` gives the request for this form, with its key. */
  save<T>(ask: (form: Form, key: string) => Observable<T>, handlers: SavingHandlers<T> = {}) {
    const { key, unsaved } = this;
    if (unsaved.sending.has(key)) return;
    const form = this.value();
    const before = this.tries.find(tried => this.isSame(tried.form, form));
    const tried = before ?? { form, key: randomId() };
    if (!before) this.tries = [...this.tries, tried];
    this.keep();
    const request = unsaved.sending.take(this.place, ask(tried.form, tried.key));
    // Counts also when the screen was left meanwhile, unlike the handlers.
    const settle = tap<T>({ next: () => this.settle(key, form), error: () => this.comeBack(key) });
    const sent = unsaved.sending.take(key, request).pipe(settle);
    if (!this.saving.busy()) return this.saving.run(sent, handlers);
    sent.subscribe({ next: data => handlers.done?.(data), error: failure => handlers.failed?.(failure) });
  }

  /** Gives up what is typed, but for what is just being saved. */
  discard() {
    if (!this.unsaved.sending.has(this.key)) this.clear();
  }

  /** Whether what was tried is still to be saved, and not something else. */
  protected isSame(tried: Form, now: Form): boolean {
    return isEqual(tried, now);
  }

  /** What is typed while something is being saved is the next thing, and the one before stays as it was sent. */
  protected beginNext() {
    this.others.update(keys => [...keys, this.key]);
    this.tries = [];
    this.begin();
  }

  protected moveTo(name: string) {
    this.unsaved.drop(this.key);
    this.others.set([]);
    this.name = name;
    this.begin();
    this.keep();
  }

  private settle(key: string, saved: Form) {
    if (this.others().includes(key)) this.unsaved.drop(key);
    else {
      this.tries = [];
      if (isEqual(this.value(), saved)) this.clear();
      else this.keep(); // what was typed meanwhile
    }
    this.comeBack(key);
  }

  /** What could not be saved is in the form again as soon as that is empty. */
  private comeBack(ended: string) {
    if (!this.isNew || this.isEdited()) return;
    const isOver = (key: string) => key === ended || !this.unsaved.sending.has(key);
    const failed = this.others().find(key => isOver(key) && this.differs(key));
    if (failed) this.restore(failed);
  }

  private clear() {
    this.typed.set({});
    this.tries = [];
    this.keep();
  }

  private keep(key = this.key) {
    const { tries } = this;
    // What is as before again may be stored otherwise by now.
    if (tries.length || this.isEdited()) this.unsaved.keep(key, { typed: this.typed(), tries });
    else this.unsaved.drop(key);
  }

  private differs(key: string): boolean {
    const kept = this.unsaved.get<Kept<Form>>(key);
    return !!kept && !isEqual({ ...this.start(), ...kept.typed }, this.start());
  }

  private begin() {
    this.place = `${this.owner}/${this.name}/`;
    this.key = this.place + randomId();
    this.unsaved.claim(this.key, this.destroy);
  }
}

export const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);
