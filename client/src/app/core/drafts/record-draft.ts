import { computed } from '@angular/core';
import type { Observable } from 'rxjs';
import type { NewId } from '#app/core/api/new-id';
import type { SavingHandlers } from '#app/core/api/saving';
import { Draft } from './draft';

/** A field as it is now, and all that it was before: as the form began with it, and as it was sent. */
type Edit = [name: string, now: unknown, ...before: unknown[]];

/**
 * A form about a whole record. Only what is changed in it stays on the device: the rest may be changed elsewhere until
 * the form is next opened. What was changed elsewhere since then is newer, and holds.
 */
export class RecordDraft<Form extends object> extends Draft<'edits'> {
  private readonly edits = computed(() => JSON.parse(this.fields.edits() || '[]') as Edit[]);
  readonly value = computed<Form>(
    () => ({ ...this.record, ...(Object.fromEntries(this.edits()) as Partial<Form>) }),
    { equal: isEqual },
  );
  readonly isEdited = computed(() => !isEqual(this.value(), this.record));

  /** `record` is what the form begins with, of the thing with this id. */
  constructor(
    name: string,
    readonly record: Form,
    id?: string,
  ) {
    super(name, { edits: '' }, id);
    const isNewest = ([name, now, ...before]: Edit) =>
      !isEqual(now, this.stored(name)) && before.some(old => isEqual(old, this.stored(name)));
    if (id) this.keep(this.edits().filter(isNewest));
  }

  edit(change: Partial<Form>) {
    const edits = new Map(this.edits().map(edit => [edit[0], edit]));
    for (const [name, now] of Object.entries(change)) {
      const [, , ...before] = edits.get(name) ?? [name, now, this.stored(name)];
      edits.set(name, [name, now, ...before]);
    }
    this.keep([...edits.values()]);
  }

  override save<T>(ask: (newId: NewId) => Observable<T>, handlers: SavingHandlers<T>) {
    this.keep(this.edits().map(edit => [...edit, edit[1]]));
    super.save(ask, handlers);
  }

  protected override identity(): string {
    return JSON.stringify(this.value());
  }

  private stored(name: string): unknown {
    return this.record[name as keyof Form];
  }

  private keep(edits: Edit[]) {
    // Also what is as before again, if the server may have it otherwise since a save.
    const isEdited = edits.some(([name, ...values]) =>
      values.some(value => !isEqual(value, this.stored(name))),
    );
    this.fields.edits.set(isEdited ? JSON.stringify(edits) : '');
  }
}

const isEqual = (one: unknown, other: unknown) => JSON.stringify([one]) === JSON.stringify([other]);
