import { computed, DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import { tehranDayKey } from '#contract/rules/tehran-day';
import { errorCodeOf, isUnauthorized } from '#app/core/api/error-message';
import { saving } from '#app/core/api/saving';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import type { ActivityFields } from '#app/features/study/activity-record';
import { type ActivityTypeId, DEFAULT_ACTIVITY_TYPE } from '#app/features/subjects/activity-types';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import type { FinishedBlock } from '#app/features/timer/engine/finished-block';
import { FinishedStudy } from '#app/features/timer/saving/finished-study';
import { manualDayOf } from '../manual-entry/day-log';
import { Cooldown } from '../shared/cooldown';
import { SavedNotice } from '../shared/saved-notice';
import { detailFields, StudyDetails } from '../shared/study-details';

/**
 * Asks what was studied when a timer has ended, and shows how saving it went. All of it stands with the timer, whatever
 * happens to this page: what is told from the first letter on, and what is to be saved until the server has it.
 */
@Injectable()
export class PostSession {
  private readonly timer = inject(ActivityTimerService);
  private readonly finished = inject(FinishedStudy);
  private readonly cooldown = inject(Cooldown);
  private readonly savedNotice = inject(SavedNotice);

  private readonly first = computed(() => this.timer.pendingBlocks()[0]);
  readonly isOpen = computed(() => !!this.first());
  readonly minutes = this.timer.pendingMinutes;
  readonly saving = saving({
    offlineError: 'ثبت جلسه انجام نشد. اینترنت خود را بررسی کنید و دوباره تلاش کنید.',
  });
  readonly isSaving = this.saving.busy;

  readonly subject = signal('');
  readonly activityType = signal<ActivityTypeId>(DEFAULT_ACTIVITY_TYPE);
  readonly details = new StudyDetails();
  readonly showsDetails = signal(false);
  private readonly told = computed<ActivityFields>(() => ({
    ...(this.subject() && { subjectName: this.subject() }),
    activityType: this.activityType(),
    ...this.details.fields(),
  }));
  /** The block that the form shows, and what was last shown or kept of it. */
  private shownId = '';
  private known = '';

  /** Other study is in the way of the first block. */
  private readonly isOverlapping = signal(false);
  /** Where the student can change what is in the way. */
  readonly overlappingDay = computed(() => {
    const first = this.first();
    return first && this.isOverlapping() ? manualDayOf(tehranDayKey(new Date(first.start))) : undefined;
  });
  readonly hasFailed = computed(
    () => !!this.saving.error() || Object.values(this.saving.fieldErrors()).some(Boolean),
  );

  constructor() {
    this.timer.dropExpired();
    effect(() => {
      this.first();
      untracked(() => this.showFirst());
    });
    effect(() => {
      const told = this.told();
      const isFree = this.isOpen() && !this.isSaving();
      if (!isFree || JSON.stringify(told) === this.known) return;
      this.known = JSON.stringify(told);
      untracked(() => this.timer.tell(told));
    });
    whenLineIsBack(() => {
      const isLost = this.first()?.isAside && this.hasFailed() && !this.cooldown.seconds();
      if (isLost) this.submitPostForm();
    });
    const leave = () => this.hasFailed() && this.putAside();
    fromEvent(window, 'pagehide').pipe(takeUntilDestroyed()).subscribe(leave); // the app may open elsewhere again
    inject(DestroyRef).onDestroy(() => {
      leave();
      this.timer.show();
    });
  }

  submitPostForm() {
    if (this.isSaving()) return;
    this.timer.dropExpired();
    if (!this.isOpen() || this.details.testsError()) return;
    this.timer.submitPending(this.told());
    this.showFirst();
    this.isOverlapping.set(false);
    this.saving.run(this.finished.save(), {
      fields: detailFields,
      fallback: 'ثبت جلسه انجام نشد. دوباره تلاش کنید.',
      // Or it would lie over the next question.
      done: () => this.isOpen() || this.savedNotice.raise(),
      failed: failure => {
        this.showFirst();
        this.isOverlapping.set(errorCodeOf(failure) === 'Study.Overlap');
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

  /** The student doesn't want it logged: after an overlap that block alone, as the others can still be stored. */
  discardPost() {
    if (this.isSaving()) return;
    this.timer.drop(this.timer.pendingBlocks().slice(0, this.isOverlapping() ? 1 : undefined));
    this.saving.clear();
  }

  /** It could not be saved: the student goes on, and it is sent by itself when that is possible. */
  putAside() {
    if (this.isSaving() || this.details.testsError()) return;
    this.timer.submitPending(this.told());
    this.timer.show();
    this.saving.clear();
  }

  /** What was told of it, perhaps in another tab. */
  private showFirst() {
    const first = this.first();
    const isNew = first?.id !== this.shownId;
    this.shownId = first?.id ?? '';
    if (isNew) this.isOverlapping.set(false);
    if (isNew && !this.isSaving()) this.saving.clear();
    const told = toldOf(first);
    if (!first || (!isNew && JSON.stringify(told) === this.known)) return;
    this.known = JSON.stringify(told);
    this.subject.set(told.subjectName ?? '');
    this.activityType.set(told.activityType);
    this.details.fill(told);
    this.showsDetails.set(!!told.notes || !!told.totalTests);
  }
}

const toldOf = ({ told, subject }: Partial<FinishedBlock> = {}): ActivityFields =>
  told ?? { ...(subject && { subjectName: subject }), activityType: DEFAULT_ACTIVITY_TYPE };
