import { afterRenderEffect } from '@angular/core';
import type { Saving } from '#app/core/api/saving';

/** Brings the first thing that is wrong into view: it may stand far above the button that was pressed. */
export function showProblems({ error, fieldErrors }: Saving, form: () => HTMLElement | undefined) {
  afterRenderEffect(() => {
    const exist = !!error() || Object.values(fieldErrors()).some(Boolean);
    if (exist) form()?.querySelector('[role="alert"]')?.scrollIntoView({ block: 'nearest' });
  });
}
