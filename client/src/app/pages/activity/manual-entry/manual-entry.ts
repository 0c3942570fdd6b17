import { effect, inject, Injectable, signal, untracked } from '@angular/core';
import { concatMap, defer, last, type Observable, of } from 'rxjs';
import { type ActivityPiece, splitBlockByDay } from '#contract/rules/day-pieces';
import type { Activity } from '#contract/study';
import { isUnauthorized } from '#app/core/api/error-message';
import { randomId } from '#app/core/api/new-id';
import { saving } from '#app/core/api/saving';
import { temporary } from '#app/core/temporary';
import { ActivityLogger, failureAsError, type LogOutcome } from '#app/features/study/activity-logger';
import { type ActivityTypeId, DEFAULT_ACTIVITY_TYPE } from '#app/features/subjects/activity-types';
import { Cooldown } from '../shared/cooldown';
import { SavedNotice } from '../shared/saved-notice';
import { detailFields, StudyDetails } from '../shared/study-details';
import { clockRangeOf, daysAgo, manualRange } from './clock-range';
import { DayLog, type ManualDay } from './day-log';
import { ManualClock } from './manual-clock';

const entryFields: Record<string, string> = {
  ...detailFields,
  durationMinutes: 'range',
  startedAt: 'range',
  endedAt: 'range',
  date: 'range',
};

const OVERLAP_TEXT = 'این بازه با فعالیت دیگری هم‌پوشانی دارد. ساعت شروع یا پایان را تغییر بده.';

/** The form for study that no timer measured. It adds an entry or changes one. */
@Injectable()
export class ManualEntry {
  private readonly log = inject(DayLog);
  private readonly logger = inject(ActivityLogger);
  private readonly cooldown = inject(Cooldown);
  private readonly savedNotice = inject(SavedNotice);

  readonly subject = signal('');
  readonly activityType = signal<ActivityTypeId>(DEFAULT_ACTIVITY_TYPE);
  readonly clock = new ManualClock();
  readonly details = new StudyDetails();
  readonly saving = saving({
    offlineError: 'ذخیره انجام نشد. اینترنت خود را بررسی کنید و دوباره تلاش کنید.',
  });
  readonly isSaving = this.saving.busy;

  private readonly _edited = signal<Activity | null>(null);
  private readonly justSaved = temporary(false, 1600);
  readonly edited = this._edited.asReadonly();
  readonly isJustSaved = this.justSaved;

  /** What was last sent for which input. Sent again it must be the same, or the server won't know it again. */
  private attempt = newAttempt('', []);
  /** Of the new entry, and of its second part when it crosses midnight. */
  private newIds = makeIds();
  /** The entry that was sent last, while nobody knows whether it was stored. */
  private unanswered = '';

  constructor() {
    effect(() => {
      this.clock.range();
      untracked(() => this.saving.clear('range'));
    });
  }

  submitManual() {
    if (!this.clock.minutes() || this.isSaving() || this.details.testsError()) return;
    if (this.isJustSaved()) return; // a double tap
    // After a lost answer the list may have shown it: then this is the next one.
    if (this.log.entries().some(({ id }) => this.newIds.includes(id))) this.newIds = makeIds();
    const sent = this.input();
    const edited = this.edited();
    this.saving.run(this.logPieces().pipe(last(), failureAsError), {
      fields: entryFields,
      fallback: 'ذخیره انجام نشد. دوباره تلاش کنید.',
      done: outcome => this.finishManualSave(outcome, sent, edited),
      failed: failure => {
        this.unanswered = sent;
        return (
          this.cooldown.begin(failure, sentence => this.saving.fail(sentence)) || isUnauthorized(failure)
        );
      },
    });
  }

  startManualEdit(activity: Activity) {
    const { subjectName = '', activityType } = activity;
    this._edited.set(activity);
    this.saving.clear();
    this.subject.set(subjectName);
    this.activityType.set(activityType);
    this.details.fill(activity);
    const range = storedRange(activity);
    if (range) this.clock.range.set(range);
    else this.clock.setQuickDur(activity.durationMinutes);
  }

  /** Back to adding. The subject, the kind of study and the day stay. */
  resetManualForm() {
    this._edited.set(null);
    this.details.clear();
    this.saving.clear();
    this.clock.stepUnit.set(null);
    this.clock.seedManualRange();
    this.beginNext();
  }

  setManDay(day: ManualDay) {
    if (day === this.log.day()) return;
    if (this.edited()) this.resetManualForm();
    this.log.chooseDay(day);
  }

  private beginNext() {
    this.attempt = newAttempt('', []);
    this.newIds = makeIds();
  }

  /** An entry that crosses midnight is stored on both days or on none, so both are looked at first. */
  private logPieces(): Observable<LogOutcome> {
    const pieces = this.pieces();
    const { attempt, newIds } = this;
    const edited = this.edited();
    const fields = pieces.map((_, position) => this.fieldsOf(position)); // the form may change meanwhile
    const log = () => {
      attempt.isSent = true;
      return this.logger.logAll(pieces, position => fields[position]!, undefined, edited, newIds);
    };
    return defer(() => {
      // Once it was sent, a part of it may be what stands there.
      if (pieces.length < 2 || attempt.isSent) return log();
      return this.logger
        .findOverlap(pieces, [edited?.id, ...newIds])
        .pipe(concatMap(overlap => (overlap ? of<LogOutcome>(overlap) : log())));
    });
  }

  private input(): string {
    return JSON.stringify([this.edited()?.id, this.pieces(), this.fieldsOf(0)]);
  }

  private fieldsOf(position: number) {
    return {
      ...(this.subject() && { subjectName: this.subject() }),
      activityType: this.activityType(),
      ...(position === 0 && this.details.fields()),
    };
  }

  private pieces(): ActivityPiece[] {
    const input = JSON.stringify([this.clock.range(), this.log.day(), this.edited()?.id]);
    if (input !== this.attempt.input) this.attempt = newAttempt(input, this.cutPieces());
    return this.attempt.pieces;
  }

  private cutPieces(): ActivityPiece[] {
    const range = this.clock.range();
    const edited = this.edited();
    const { startedAt, endedAt, durationMinutes: minutes, date } = edited ?? {};
    if (edited && startedAt && endedAt && minutes && date) {
      const isSameTime = JSON.stringify(storedRange(edited)) === JSON.stringify(range);
      if (isSameTime) return [{ start: new Date(startedAt), end: new Date(endedAt), minutes, date }];
    }
    const day = startedAt ? new Date(startedAt) : daysAgo(this.log.day() === 'today' ? 0 : 1);
    return splitBlockByDay(manualRange(range, day));
  }

  private finishManualSave(
    outcome: Exclude<LogOutcome, { kind: 'failed' }>,
    sent: string,
    edited: Activity | null,
  ) {
    // What is already there at the same time may be another entry.
    const isAnother = outcome.kind === 'saved' && outcome.already && sent !== this.unanswered;
    this.unanswered = '';
    if (outcome.kind === 'overlap' || isAnother) {
      this.log.loadManualList(); // which may not show yet what is in the way
      return this.saving.fail(OVERLAP_TEXT);
    }
    if (this.input() === sent) this.resetManualForm();
    else if (!edited) this.beginNext(); // what was typed meanwhile is the next entry
    this.justSaved.show(true);
    this.savedNotice.raise();
    this.log.loadManualList();
  }
}

const makeIds = (): string[] => [randomId(), randomId()];

const newAttempt = (input: string, pieces: ActivityPiece[]) => ({ input, pieces, isSent: false });

function storedRange({ startedAt, endedAt, durationMinutes }: Activity) {
  return startedAt
    ? clockRangeOf(new Date(startedAt), durationMinutes, endedAt ? new Date(endedAt) : undefined)
    : undefined;
}
