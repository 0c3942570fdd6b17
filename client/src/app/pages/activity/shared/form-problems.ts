import { computed, signal } from '@angular/core';

export type FormField = 'subject' | 'range' | 'tests' | 'notes';

/** What the server found wrong with a form: of the whole, and of single fields. */
export class FormProblems {
  readonly general = signal('');
  readonly fields = signal<Partial<Record<FormField, string>>>({});
  readonly exist = computed(() => !!this.general() || Object.keys(this.fields()).length > 0);

  clear() {
    this.general.set('');
    this.fields.set({});
  }

  clearField(field: FormField) {
    if (!this.fields()[field]) return;
    const fields = { ...this.fields() };
    delete fields[field];
    this.fields.set(fields);
  }
}
