/*
 * Loads, adds and deletes notes through the knowledge API. The list changes only after the server
 * has agreed, so nothing has to be taken back on failure. Failures show in three places: loading
 * in `error`, saving in the draft, deleting in a toast.
 */
import { computed, inject } from '@angular/core';
import { withFirst } from '#app/core/api/with-first';
import { Draft } from '#app/core/drafts/draft';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { notePages } from '#app/features/knowledge/note-pages';
import { toolError } from '../frame/tool-error';

/** Short notes, among all that the student has. */
export class QuickNote {
  private readonly api = inject(KnowledgeApi);
  private readonly notifications = inject(NotificationCenterService);
  readonly list = notePages();
  readonly error = computed(() => toolError(this.list.failure(), 'یادداشت‌ها باز نشد.'));

  readonly draft = new Draft('quick-note', { title: '', content: '' });
  /**
   * Title and content must both hold more than spaces.
   */
  readonly isComplete = computed(() => Object.values(this.draft.value()).every(text => text.trim()));

  open() {
    this.loadNotes();
  }

  loadNotes() {
    this.list.reload();
  }

  saveNote() {
    if (!this.isComplete()) return;
    // Trimming is done on what is sent, not on the text in the draft.
    this.draft.save(
      ({ title, content }, key) => this.api.createNote({ title: title.trim(), content: content.trim() }, key),
      {
        done: note => this.list.change(notes => withFirst(notes, note)),
        failed: failure => {
          this.draft.saving.fail(toolError(failure, 'یادداشت ذخیره نشد.'));
          return true;
        },
      },
    );
  }

  deleteNote(id: string) {
    this.api.deleteNote(id).subscribe({
      // Filters the list as it is when the answer comes, which may differ from the list at the
      // click.
      next: () => this.list.change(notes => notes.filter(note => note.id !== id)),
      error: failure => toastRequestError(this.notifications, 'حذف نشد', failure, 'یادداشت حذف نشد.'),
    });
  }
}
