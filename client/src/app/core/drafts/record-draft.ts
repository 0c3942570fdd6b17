import { computed } from '@angular/core';
import { Draft } from './draft';

/**
 * A form about a whole record. Only what is changed in it stays on the device: the rest may be changed elsewhere until
 * the form is next opened.
 */
export class RecordDraft<Form extends object> extends Draft<'changes'> {
  readonly value = computed<Form>(() => ({ ...this.record, ...this.changes() }));
  readonly isEdited = computed(() => JSON.stringify(this.value()) !== JSON.stringify(this.record));
  private readonly changes = computed(
    () => JSON.parse(this.fields.changes() || '{}') as Partial<Form>, // empty, as long as there are none
  );

  /** `record` is what the form begins with, of the thing with this id. */
  constructor(
    name: string,
    readonly record: Form,
    id?: string,
  ) {
    super(name, { changes: '' }, id);
  }

  edit(change: Partial<Form>) {
    const changes = { ...this.changes(), ...change };
    const isEdited = JSON.stringify({ ...this.record, ...changes }) !== JSON.stringify(this.record);
    this.fields.changes.set(isEdited ? JSON.stringify(changes) : '');
  }
}
