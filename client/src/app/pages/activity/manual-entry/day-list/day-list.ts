/*
 * Supplies the list of a day's entries with its state and with the text of each row. It keeps no
 * data of its own: the entries, the form and the pending removal live in injected services, so a
 * change made through one of them shows here without messages between components. Opening an entry
 * for change leads from here through the removal service to the form.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { Activity } from '#contract/study';
import { activityTypeLabel } from '#app/features/subjects/activity-types';
import { scrollIntoViewById } from '#app/shared/motion/scrolling';
import { formatMinutesText } from '#app/shared/persian/durations';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SubjectList } from '#app/pages/activity/subject-picker/subject-list';
import { timeText } from '../clock-range';
import { DayLog } from '../day-log';
import { EntryRemoval } from '../entry-removal';
import { ManualEntry } from '../manual-entry';

/** The entries by hand of the chosen day. */
@Component({
  selector: 'day-list',
  imports: [Icon],
  templateUrl: './day-list.html',
  styleUrl: './day-list.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class DayList {
  protected readonly log = inject(DayLog);
  protected readonly form = inject(ManualEntry);
  protected readonly removal = inject(EntryRemoval);
  protected readonly subjects = inject(SubjectList);
  protected readonly formatMins = (minutes?: number) =>
    minutes === undefined ? '—' : formatMinutesText(minutes);

  /** ۲۵ دقیقه · ساعت ۱۳:۰۵ · مرور */
  protected describe({ durationMinutes, startedAt, activityType }: Activity): string {
    // An entry without a start gives undefined here, and the filter below drops it, so that line
    // has two parts joined by one separator.
    const time = startedAt && `ساعت ${itemTimeLabel(new Date(startedAt))}`;
    return [formatMinutesText(durationMinutes), time, activityTypeLabel(activityType)]
      .filter(Boolean)
      .join(' · ');
  }

  protected startManualEdit(activity: Activity) {
    // An open question about deleting would otherwise stay on while the form is already changing
    // an entry.
    this.removal.cancelDelete();
    this.form.startManualEdit(activity);
    scrollIntoViewById('manual-form');
  }
}

const itemTimeLabel = (start: Date) => `${timeText(start.getHours())}:${timeText(start.getMinutes())}`;
