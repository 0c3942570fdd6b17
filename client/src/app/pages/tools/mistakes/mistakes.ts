import { computed, inject, signal } from '@angular/core';
import type { MistakeEntry } from '#contract/knowledge';
import { loading } from '#app/core/api/loading';
import { OptimisticList } from '#app/core/api/optimistic-list';
import { saving } from '#app/core/api/saving';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { UnsavedTexts } from '#app/features/knowledge/unsaved-texts';
import { toolError } from '../frame/tool-error';

const FORM = 'mistake';

/** The mistakes that the student wants to make no more. */
export class Mistakes {
  private readonly api = inject(KnowledgeApi);
  private readonly unsaved = inject(UnsavedTexts);
  private readonly toaster = inject(NotificationCenterService);
  private readonly loaded = loading<MistakeEntry[]>({ ask: () => this.api.getMistakes() });
  private readonly list = new OptimisticList<MistakeEntry>({
    items: computed(() => this.loaded.data() ?? []),
    change: this.loaded.change,
  });
  readonly mistakes = this.list.items;
  readonly error = computed(() => toolError(this.loaded.failure(), 'فهرست اشتباه‌ها باز نشد.'));

  /** `all`, or the subject whose mistakes are shown. */
  readonly filter = signal('all');
  readonly subjects = computed(() => [
    ...new Set(this.mistakes().flatMap(({ subject }) => (subject ? [subject] : []))),
  ]);
  readonly filtered = computed(() => {
    const filter = this.filter();
    return filter === 'all' ? this.mistakes() : this.mistakes().filter(({ subject }) => subject === filter);
  });

  private readonly typed = this.unsaved.find<Record<'subject' | 'topic' | 'note', string>>(FORM)?.[1];
  readonly subject = signal(this.typed?.subject ?? '');
  readonly topic = signal(this.typed?.topic ?? '');
  readonly note = signal(this.typed?.note ?? '');
  readonly saving = saving();
  readonly isComplete = computed(() => !!this.subject().trim() && !!this.topic().trim());

  open() {
    this.initMistakes();
  }

  initMistakes() {
    this.filter.set('all');
    this.loaded.reload();
  }

  saveMistake() {
    if (!this.isComplete()) return;
    const typed = { subject: this.subject(), topic: this.topic(), note: this.note() };
    const note = typed.note.trim();
    const mistake = { subject: typed.subject.trim(), topic: typed.topic.trim(), ...(note && { note }) };
    this.unsaved.save(this.saving, FORM, typed, this.api.createMistake(mistake), {
      done: entry => {
        this.loaded.change(mistakes => [entry, ...mistakes]);
        const now = { subject: this.subject(), topic: this.topic(), note: this.note() };
        if (JSON.stringify(now) !== JSON.stringify(typed)) return; // the next one, perhaps
        for (const field of [this.subject, this.topic, this.note]) field.set('');
      },
      failed: failure => this.saving.fail(toolError(failure, 'اشتباه ثبت نشد.')),
    });
  }

  deleteMistake(id: string) {
    this.list.remove(id, this.api.deleteMistake(id), {
      failed: failure => toastRequestError(this.toaster, 'حذف نشد', failure, 'اشتباه حذف نشد.'),
    });
  }
}
