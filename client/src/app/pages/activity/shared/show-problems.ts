import { afterRenderEffect } from '@angular/core';
import type { FormProblems } from './form-problems';

/** Brings the first thing that is wrong into view: it may stand far above the button that was pressed. */
export function showProblems({ exist }: FormProblems, form: () => HTMLElement | undefined) {
  afterRenderEffect(() => {
    if (exist()) form()?.querySelector('[role="alert"]')?.scrollIntoView({ block: 'nearest' });
  });
}
