/*
 * Holds what is typed into the manual form and sends it as a new entry or as a change of an
 * existing one. Which of the two it is depends on the edited signal: null adds, an activity
 * updates. The signals for subject, kind, times and details flow through record into the request,
 * and a success ends in finishManualSave, which reports it and loads the day again. DayLog owns
 * the chosen day, and effects clear outdated messages and keep the note of a new entry.
 */
import { effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Activity, ActivityRequest } from '#contract/study';
import { errorCodeOf, isUnauthorized } from '#app/core/api/error-message';
import { saving } from '#app/core/api/saving';
import { UnsavedTexts } from '#app/core/drafts/unsaved-texts';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { temporary } from '#app/core/temporary';
import { type ActivityFields, buildActivityRecord } from '#app/features/study/activity-record';
import { StudyService } from '#app/features/study/study-service';
import { type ActivityTypeId, DEFAULT_ACTIVITY_TYPE } from '#app/features/subjects/activity-types';
import { Cooldown } from '../shared/cooldown';
import { SavedNotice } from '../shared/saved-notice';
import { detailFields, StudyDetails } from '../shared/study-details';
import { clockRangeOf, daysAgo, manualRange } from './clock-range';
import { DayLog, type ManualDay } from './day-log';
import { ManualClock } from './manual-clock';

/**
 * The form has one control for the times, so all four names about time lead to the same field,
 * range.
 */
const entryFields: Record<string, string> = {
  ...detailFields,
  durationMinutes: 'range',
  startedAt: 'range',
  endedAt: 'range',
  date: 'range',
};

/** The form for study that no timer measured. It adds an entry or changes one. */
@Injectable()
export class ManualEntry {
  private readonly log = inject(DayLog);
  private readonly study = inject(StudyService);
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
  readonly edited = this._edited.asReadonly();
  readonly isJustSaved = temporary(false, 1600);

  constructor() {
    this.keepNote();
    effect(() => {
      // Range and day are read just to wake this effect when either changes. The clearing is
      // untracked, so signals read in there do not become triggers as well, which could wipe a
      // message as soon as it appears.
      this.clock.range();
      this.log.day();
      untracked(() => this.saving.clear());
    });
  }

  /** The note of a new entry stays on the device until that is saved. */
  private keepNote() {
    const unsaved = inject(UnsavedTexts);
    // With the user's id in the key, two accounts on one device do not get each other's note.
    const key = `${inject(AuthSessionService).user()?.id}/manual-entry`;
    // Has to be filled in before the effect first runs, since that run would find an empty note
    // and drop the stored one.
    this.details.notes.set(unsaved.get<{ notes: string }>(key)?.notes ?? '');
    effect(() => {
      const notes = this.details.notes();
      // The note shown during a change belongs to the entry being changed, so it must not
      // overwrite the one stored for a new entry.
      if (this.edited()) return;
      untracked(() => (notes ? unsaved.keep(key, { notes }) : unsaved.drop(key)));
    });
  }

  submitManual() {
    if (!this.clock.minutes() || this.isSaving() || this.details.testsError()) return;
    // Taken before the request starts, since the form stays open to input while the request runs.
    const [sent, edited] = [this.input(), this.edited()];
    const record = this.record(edited);
    const request: Observable<unknown> = edited
      ? this.study.updateActivity(edited.id, record, edited)
      : this.study.logActivity(record);
    this.saving.run(request, {
      fields: entryFields,
      fallback: 'ذخیره انجام نشد. دوباره تلاش کنید.',
      done: () => this.finishManualSave(sent),
      failed: failure => {
        // The server knows of study that overlaps with this entry, so the list is loaded again.
        if (errorCodeOf(failure) === 'Study.Overlap') this.log.loadManualList(); // it may not show yet what is in the way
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
    // An entry with a start brings its own times. One without brings just its length, which is
    // applied to the range already in the form.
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
  }

  setManDay(day: ManualDay) {
    if (day === this.log.day()) return;
    // The entry being changed belongs to the day that is left, so the form goes back to adding.
    // The input for a new entry stays and counts for the other day.
    if (this.edited()) this.resetManualForm();
    this.log.chooseDay(day);
  }

  /**
   * A snapshot as text, so that two states of the form can be compared with ===. The id is part of
   * it, so opening another entry with equal content still counts as a change.
   */
  private input(): string {
    return JSON.stringify([this.edited()?.id, this.clock.range(), this.log.day(), this.fields()]);
  }

  private fields(): ActivityFields {
    return {
      ...(this.subject() && { subjectName: this.subject() }),
      activityType: this.activityType(),
      ...this.details.fields(),
    };
  }

  private record(edited: Activity | null): ActivityRequest {
    const range = this.clock.range();
    const { startedAt, endedAt, durationMinutes } = edited ?? {};
    // The clock knows only hours and minutes. With the times untouched, the stored start, end and
    // minutes are sent again as they are, so an entry that began at 13:05:40 keeps its 40 seconds
    // when just its note changes.
    const isSameTime = edited && JSON.stringify(storedRange(edited)) === JSON.stringify(range);
    if (isSameTime && startedAt && endedAt && durationMinutes) {
      const stored = { start: new Date(startedAt), end: new Date(endedAt), minutes: durationMinutes };
      return buildActivityRecord(stored, this.fields());
    }
    // An entry with a start stays on its own date, whatever day is chosen. Without one, today is 0
    // days ago and yesterday 1.
    const day = startedAt ? new Date(startedAt) : daysAgo(this.log.day() === 'today' ? 0 : 1);
    return buildActivityRecord(manualRange(range, day), this.fields());
  }

  private finishManualSave(sent: string) {
    // Empties the form only if nothing was changed since sending. What was typed or opened in the
    // meantime stays, while the notices and the reload below happen in both cases.
    if (this.input() === sent) this.resetManualForm();
    this.isJustSaved.show(true);
    this.savedNotice.raise();
    this.log.loadManualList();
  }
}

function storedRange({ startedAt, endedAt, durationMinutes }: Activity) {
  return startedAt
    ? clockRangeOf(new Date(startedAt), durationMinutes, endedAt ? new Date(endedAt) : undefined)
    : undefined;
}
