import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { last, tap } from 'rxjs';
import type { ActivityPiece } from '#contract/rules/day-pieces';
import { isUnauthorized } from '#app/core/api/error-message';
import { saving } from '#app/core/api/saving';
import { UnsavedTexts } from '#app/core/drafts/unsaved-texts';
import { seenAgain } from '#app/core/seen-again';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { failureAsError, type LogOutcome } from '#app/features/study/activity-logger';
import type { ActivityFields } from '#app/features/study/activity-record';
import type { FinishedBlock } from '#app/features/timer/engine/finished-block';
import { FinishedStudy } from '#app/features/timer/saving/finished-study';
import { type ActivityTypeId, DEFAULT_ACTIVITY_TYPE } from '#app/features/subjects/activity-types';
import { manualDayOf } from '../manual-entry/day-log';
import { Cooldown } from '../shared/cooldown';
import { SavedNotice } from '../shared/saved-notice';
import { detailFields, StudyDetails } from '../shared/study-details';
import { TodayTotals } from '../shared/today-totals';

const OVERLAP_TEXT = 'این بازه با فعالیت دیگری هم‌پوشانی دارد. اگر لازم نیست ثبت شود، «ثبت نکن» را بزنید.';

/**
 * Asks what was studied when a timer has ended, and shows how saving it went. What the server has not stored waits with
 * the timer, whatever happens to this page.
 */
@Injectable()
export class PostSession {
  private readonly timer = inject(ActivityTimerService);
  private readonly finished = inject(FinishedStudy);
  private readonly cooldown = inject(Cooldown);
  private readonly savedNotice = inject(SavedNotice);
  private readonly totals = inject(TodayTotals);

  private readonly _isOpen = signal(false);
  readonly isOpen = this._isOpen.asReadonly();
  readonly saving = saving({
    offlineError: 'ثبت جلسه انجام نشد. اینترنت خود را بررسی کنید و دوباره تلاش کنید.',
  });
  readonly isSaving = this.saving.busy;

  readonly subject = signal('');
  readonly activityType = signal<ActivityTypeId>(DEFAULT_ACTIVITY_TYPE);
  readonly details = new StudyDetails();
  readonly showsDetails = signal(false);
  /** What is still to be logged. */
  readonly minutes = computed(() =>
    this.timer.pendingPieces().reduce((sum, { minutes }) => sum + minutes, 0),
  );
  /** They go with the first stored piece, and with no other. */
  private readonly areDetailsSent = signal(false);
  /** That the timer had. The student may have chosen another since. */
  private offeredSubject = '';
  /** What is told stays on the device until the server has it, for a page that is loaded anew meanwhile. */
  private readonly unsaved = inject(UnsavedTexts);
  private readonly unsavedKey = `${inject(AuthSessionService).user()?.id}/post-session`;
  private readonly told = computed(() => JSON.stringify(this.fieldsOf(0)));
  /** What was last shown or kept. Kept again, it would undo what is told in another tab meanwhile. */
  private known = '';
  /** Tells what is pending from other study. */
  private readonly pendingStart = computed(() => this.timer.pendingPieces()[0]?.start.toISOString());
  /** The piece that other study is in the way of, while the student is told so. */
  private readonly overlapping = signal<ActivityPiece | null>(null);
  /** Where the student can change what is in the way. */
  readonly overlappingDay = computed(() => manualDayOf(this.overlapping()?.date ?? ''));
  readonly hasFailed = computed(
    () => !!this.saving.error() || Object.values(this.saving.fieldErrors()).some(Boolean),
  );

  constructor() {
    this.timer.dropExpired();
    this.timer.reopenPending();
    effect(() => {
      const block = this.timer.blockComplete();
      if (block) untracked(() => (this.timer.consumeBlock(), this.openPostForm(block)));
    });
    effect(() => {
      const start = this.pendingStart();
      const told = this.told();
      if (!this.isOpen() || !start || this.known === `${start} ${told}`) return;
      this.known = `${start} ${told}`;
      this.unsaved.keep(this.unsavedKey, { start, told });
    });
    // It may have been told in another tab.
    seenAgain.pipe(takeUntilDestroyed()).subscribe(() => {
      const told = this.findUnsaved();
      const isNew = !!told && JSON.stringify(told) !== this.told();
      if (isNew && this.isOpen() && !this.isSaving()) this.show(told);
    });
    effect(() => {
      const isDoneElsewhere = this.isOpen() && !this.isSaving() && !this.minutes();
      if (isDoneElsewhere) untracked(() => (this.close(), this.totals.loadTodayStats()));
    });
  }

  submitPostForm() {
    if (this.isSaving()) return;
    this.timer.dropExpired();
    const pieces = this.timer.pendingPieces();
    if (!pieces.length) {
      this.close();
      return this.timer.clearPendingBlock();
    }
    if (this.details.testsError()) return;

    const [first, later] = [this.fieldsOf(0), this.fieldsOf(1)]; // the form may change meanwhile
    const request = this.finished
      .save(position => (position ? later : first))
      .pipe(
        tap(({ kind }) => kind === 'saved' && this.areDetailsSent.set(true)),
        last(),
        failureAsError,
      );
    this.saving.run(request, {
      fields: detailFields,
      fallback: 'ثبت جلسه انجام نشد. دوباره تلاش کنید.',
      done: outcome => this.finishPostSave(outcome),
      failed: failure => {
        this.overlapping.set(null);
        return (
          this.cooldown.begin(failure, sentence => this.saving.fail(sentence)) || isUnauthorized(failure)
        );
      },
    });
  }

  savePostWithoutDetails() {
    if (this.isSaving()) return;
    this.details.clear();
    this.submitPostForm();
  }

  /** The student doesn't want it logged: after an overlap that piece alone, as the others can still be stored. */
  discardPost() {
    if (this.isSaving()) return;
    const overlapping = this.overlapping();
    this.overlapping.set(null);
    if (overlapping && this.timer.pendingPieces().length > 1) {
      this.saving.clear();
      return this.timer.settlePiece(overlapping);
    }
    this.close();
    this.timer.clearPendingBlock();
  }

  /** It could not be saved: the student goes on, and it is sent by itself when that is possible. */
  putAside() {
    if (this.isSaving() || this.details.testsError()) return;
    this.close();
    this.finished.putAside(this.fieldsOf(0));
  }

  private openPostForm({ subject, ...block }: FinishedBlock) {
    if (this.isOpen() && subject === this.offeredSubject) return; // only the minutes have grown
    this.offeredSubject = subject;
    this.overlapping.set(null);
    this.areDetailsSent.set(false);
    this.show(
      this.findUnsaved() ?? block.told ?? { subjectName: subject, activityType: DEFAULT_ACTIVITY_TYPE },
    );
    this.saving.clear();
    this._isOpen.set(true);
  }

  private show(told: ActivityFields) {
    this.subject.set(told.subjectName ?? '');
    this.activityType.set(told.activityType);
    this.details.fill(told);
    this.showsDetails.set(!!told.notes || !!told.totalTests);
    this.known = `${this.pendingStart()} ${this.told()}`;
  }

  private findUnsaved(): ActivityFields | null {
    const { start, told } = this.unsaved.get(this.unsavedKey) ?? {};
    return told && start === this.pendingStart() ? (JSON.parse(told) as ActivityFields) : null;
  }

  private fieldsOf(position: number): ActivityFields {
    return {
      ...(this.subject() && { subjectName: this.subject() }),
      activityType: this.activityType(),
      ...(position === 0 && !this.areDetailsSent() && this.details.fields()),
    };
  }

  private finishPostSave(outcome: Exclude<LogOutcome, { kind: 'failed' }>) {
    this.overlapping.set(outcome.kind === 'overlap' ? outcome.piece : null);
    if (this.overlapping()) return this.saving.fail(OVERLAP_TEXT);
    this.close();
    this.timer.reopenPending(); // what ended while this was being saved, or has another subject
    if (!this.timer.blockComplete()) this.savedNotice.raise(); // or it would lie over the next question
  }

  private close() {
    this._isOpen.set(false);
    this.unsaved.drop(this.unsavedKey);
    this.saving.clear();
  }
}
