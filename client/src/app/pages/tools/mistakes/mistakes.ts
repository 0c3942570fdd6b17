/*
 * Loads the student's mistakes, narrows them by subject, and adds or deletes entries. The loaded
 * list is the one source: the optimistic list wraps it, the subjects and the filtered view are
 * computed from that, and a saved entry is put into it without a new request. A failed save is
 * shown at the draft, a failed deletion as a toast.
 */
import { computed, inject, signal } from '@angular/core';
import type { MistakeEntry } from '#contract/knowledge';
import { loading } from '#app/core/api/loading';
import { withFirst } from '#app/core/api/with-first';
import { revalidation } from '#app/core/revalidation';
import { OptimisticList } from '#app/core/api/optimistic-list';
import { Draft } from '#app/core/drafts/draft';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { toolError } from '../frame/tool-error';

/** The mistakes that the student wants to make no more. */
export class Mistakes {
  private readonly api = inject(KnowledgeApi);
  private readonly notifications = inject(NotificationCenterService);
  private readonly loaded = loading<MistakeEntry[]>({
    ask: () => this.api.getMistakes(),
    reloadOn: revalidation,
  });
  private readonly list = new OptimisticList(this.loaded);
  readonly mistakes = this.list.items;
  readonly phase = this.loaded.phase;
  readonly error = computed(() => toolError(this.loaded.failure(), 'فهرست اشتباه‌ها باز نشد.'));

  /** `all`, or the subject whose mistakes are shown. */
  readonly filter = signal('all');
  /**
   * Taken from the whole list and not the filtered one, so the other subjects can still be chosen.
   * Each appears once, in the order of its first mistake; empty ones are left out.
   */
  readonly subjects = computed(() => [
    ...new Set(this.mistakes().flatMap(({ subject }) => (subject ? [subject] : []))),
  ]);
  readonly filtered = computed(() => {
    const filter = this.filter();
    return filter === 'all' ? this.mistakes() : this.mistakes().filter(({ subject }) => subject === filter);
  });

  readonly draft = new Draft('mistake', { subject: '', topic: '', note: '' });
  /**
   * Subject and topic are required, and spaces alone do not count. The note may stay empty.
   */
  readonly isComplete = computed(() => {
    const { subject, topic } = this.draft.value();
    return !!subject.trim() && !!topic.trim();
  });

  open() {
    this.initMistakes();
  }

  initMistakes() {
    // Reset before the reload, so that an earlier choice does not hide part of the list.
    this.filter.set('all');
    this.loaded.reload();
  }

  saveMistake() {
    if (!this.isComplete()) return;
    this.draft.save(
      ({ subject, topic, note }, key) => {
        const mistake = { subject: subject.trim(), topic: topic.trim() };
        // An empty note spreads to nothing, so the request then has no note field at all.
        return this.api.createMistake({ ...mistake, ...(note.trim() && { note: note.trim() }) }, key);
      },
      {
        done: entry => this.loaded.change(mistakes => withFirst(mistakes, entry)),
        failed: failure => {
          this.draft.saving.fail(toolError(failure, 'اشتباه ثبت نشد.'));
          return true;
        },
      },
    );
  }

  deleteMistake(id: string) {
    this.list.remove(id, this.api.deleteMistake(id), {
      failed: failure => toastRequestError(this.notifications, 'حذف نشد', failure, 'اشتباه حذف نشد.'),
    });
  }
}
