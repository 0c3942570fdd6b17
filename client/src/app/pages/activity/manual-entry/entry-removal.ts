/*
 * Deletes an entry on the server first, and takes it from the list only when that has succeeded.
 * The way leads from confirmDelete, which merely marks the entry, through deleteManualActivity to
 * finish, which closes the question and lets the row fade. A second deletion is ignored while one
 * is on its way. Failures are told through the saving state of the form, so both services share
 * one place for messages.
 */
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { errorMessage, isNetworkError, isUnauthorized } from '#app/core/api/error-message';
import { saving } from '#app/core/api/saving';
import { StudyService } from '#app/features/study/study-service';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';
import { DayLog } from './day-log';
import { ManualEntry } from './manual-entry';

const LEAVE_MS = 240;
const FALLBACK = 'حذف انجام نشد. دوباره تلاش کنید.';
const NETWORK_FALLBACK = 'حذف انجام نشد. اینترنت خود را بررسی کنید و دوباره تلاش کنید.';

/** Deletes entries, each after a second question. */
@Injectable()
export class EntryRemoval {
  private readonly study = inject(StudyService);
  private readonly log = inject(DayLog);
  private readonly form = inject(ManualEntry);

  private readonly _confirmDeleteId = signal<string | null>(null);
  private readonly removing = saving();
  private readonly removed = signal<string | null>(null);
  private readonly _leavingId = signal<string | null>(null);
  /** The entry that the question is about. */
  readonly confirmDeleteId = this._confirmDeleteId.asReadonly();
  /**
   * The id in removed stays after the request has ended, so it counts only while the request runs.
   */
  readonly busyId = computed(() => (this.removing.busy() ? this.removed() : null));
  /** Gone, and fading from the list. */
  readonly leavingId = this._leavingId.asReadonly();
  private leaving?: ReturnType<typeof setTimeout>;

  constructor() {
    // Keeps the timeout from touching the log after this service is destroyed.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.leaving));
  }

  confirmDelete(id: string) {
    this._confirmDeleteId.set(id);
  }

  cancelDelete() {
    this._confirmDeleteId.set(null);
  }

  deleteManualActivity(id: string) {
    if (this.removing.busy()) return;
    this.removed.set(id);
    this.removing.run(this.study.deleteActivity(id), {
      done: () => this.finish(id),
      failed: failure => {
        this.form.saving.clear();
        this.form.saving.fail(failureText(failure));
      },
    });
  }

  private finish(id: string) {
    this.cancelDelete();
    // A form that still held the deleted entry would send its next save as an update of an id that
    // is gone.
    if (this.form.edited()?.id === id) this.form.resetManualForm();
    this.removeRow(id);
  }

  private removeRow(id: string) {
    if (prefersReducedMotion()) return this.log.removeActivity(id);
    this._leavingId.set(id);
    // The row stays in the data for 240 ms so that it can fade. The mark goes after the row has
    // been taken out, so the row does not show again in between.
    this.leaving = setTimeout(() => {
      this.log.removeActivity(id);
      this._leavingId.set(null);
    }, LEAVE_MS);
  }
}

function failureText(failure: unknown): string {
  if (isUnauthorized(failure)) return '';
  return isNetworkError(failure) ? NETWORK_FALLBACK : errorMessage(failure, FALLBACK);
}
