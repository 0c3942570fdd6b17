import { computed, signal } from '@angular/core';
import { filterFormulas, type Subject } from '#contract/rules/formula-sheet';

/** The formula sheet as it is narrowed down. */
export class Formulas {
  readonly query = signal('');
  readonly category = signal<Subject | 'all'>('all');
  readonly filtered = computed(() => filterFormulas(this.category(), this.query()));
}
