import { signal } from '@angular/core';
import type { KnowledgeNote } from '#contract/knowledge';
import { errorStatusOf } from '#app/core/api/error-message';
import type { SavingHandlers } from '#app/core/api/saving';
import { RecordDraft } from '#app/core/drafts/record-draft';
import type { KnowledgeApi } from '#app/features/knowledge/knowledge-api';

const formOf = (note: KnowledgeNote | null) => {
  const { title = '', content = '', tags } = note ?? {};
  return { title, content, tags: tags ?? '' };
};

/** What is written in the editor, from opening it to closing it. */
export class NoteDraft extends RecordDraft<ReturnType<typeof formOf>> {
  private readonly _note = signal<KnowledgeNote | null>(null);
  /** As it is on the server; null for a new one. */
  readonly note = this._note.asReadonly();

  constructor(note: KnowledgeNote | null) {
    super('note', formOf(note), note?.id);
    this._note.set(note);
  }

  /** Nothing is lost when this note is opened in its place. */
  givesWayTo(note: KnowledgeNote): boolean {
    return !this.isUnsaved || JSON.stringify(formOf(note)) === JSON.stringify(this.value());
  }

  saveNote(api: KnowledgeApi, handlers: SavingHandlers<KnowledgeNote>) {
    const { title, content, tags } = this.value();
    const request = { title, content, ...(tags && { tags }) };
    const stored = this.note();
    this.save(newId => (stored ? api.updateNote(stored, request) : api.createNote(request, newId)), {
      done: note => {
        this.follow(note);
        handlers.done?.(note);
      },
      failed: failure => {
        // Deleted elsewhere: what is written here becomes a new one.
        if (errorStatusOf(failure) === 404) {
          this.edit(this.value());
          this.follow(null);
        }
        return handlers.failed?.(failure);
      },
    });
  }

  /** A note may be written on. */
  protected override identity(): string {
    return this.value().title;
  }

  private follow(note: KnowledgeNote | null) {
    this._note.set(note);
    this.moveTo(note?.id);
  }
}
