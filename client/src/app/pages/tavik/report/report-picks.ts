import { signal } from '@angular/core';

const MAX_PICKS = 12;

/** The saved reports that are to be compared, in the order in which they were picked. */
export class ReportPicks {
  private readonly _ids = signal<ReadonlySet<string>>(new Set());
  readonly ids = this._ids.asReadonly();

  set(ids: readonly string[]) {
    this._ids.set(new Set(ids.slice(0, MAX_PICKS)));
  }

  /** Returns whether it is picked now: beyond the most there are, nothing more is. */
  toggle(id: string): boolean {
    const ids = new Set(this.ids());
    if (!ids.delete(id) && ids.size < MAX_PICKS) ids.add(id);
    this._ids.set(ids);
    return ids.has(id);
  }
}
