import { computed, inject, signal } from '@angular/core';
import { saving } from '#app/core/api/saving';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { notePages } from '#app/features/knowledge/note-pages';
import { UnsavedTexts } from '#app/features/knowledge/unsaved-texts';
import { toolError } from '../frame/tool-error';

const FORM = 'quick-note';

/** Short notes, among all that the student has. */
export class QuickNote {
  private readonly api = inject(KnowledgeApi);
  private readonly unsaved = inject(UnsavedTexts);
  private readonly toaster = inject(NotificationCenterService);
  readonly list = notePages();
  readonly error = computed(() => toolError(this.list.failure(), 'یادداشت‌ها باز نشد.'));

  private readonly typed = this.unsaved.find<{ title: string; content: string }>(FORM)?.[1];
  readonly title = signal(this.typed?.title ?? '');
  readonly content = signal(this.typed?.content ?? '');
  readonly saving = saving();
  readonly isComplete = computed(() => !!this.title().trim() && !!this.content().trim());

  open() {
    this.loadNotes();
  }

  loadNotes() {
    this.list.reload();
  }

  saveNote() {
    if (!this.isComplete()) return;
    const typed = { title: this.title(), content: this.content() };
    const request = this.api.createNote({ title: typed.title.trim(), content: typed.content.trim() });
    this.unsaved.save(this.saving, FORM, typed, request, {
      done: note => {
        this.list.change(notes => [note, ...notes]);
        if (this.title() === typed.title) this.title.set('');
        if (this.content() === typed.content) this.content.set('');
      },
      failed: failure => this.saving.fail(toolError(failure, 'یادداشت ذخیره نشد.')),
    });
  }

  deleteNote(id: string) {
    this.api.deleteNote(id).subscribe({
      next: () => this.list.change(notes => notes.filter(note => note.id !== id)),
      error: failure => toastRequestError(this.toaster, 'حذف نشد', failure, 'یادداشت حذف نشد.'),
    });
  }
}
