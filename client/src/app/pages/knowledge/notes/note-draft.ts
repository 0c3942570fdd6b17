import { signal } from '@angular/core';
import { tap } from 'rxjs';
import type { KnowledgeNote } from '#contract/knowledge';
import { errorStatusOf } from '#app/core/api/error-message';
import type { SavingHandlers } from '#app/core/api/saving';
import { Draft } from '#app/core/drafts/draft';
import type { KnowledgeApi } from '#app/features/knowledge/knowledge-api';

/** What is written in the editor, from opening it to closing it. */
export class NoteDraft extends Draft<'title' | 'content' | 'tags'> {
  private readonly _note = signal<KnowledgeNote | null>(null);
  /** As it is on the server; null for a new one. */
  readonly note = this._note.asReadonly();

  constructor(note: KnowledgeNote | null) {
    const { title = '', content = '', tags } = note ?? {};
    super('note', { title, content, tags: tags ?? '' }, note?.id, false);
    this._note.set(note);
  }

  saveNote(api: KnowledgeApi, handlers: SavingHandlers<KnowledgeNote>) {
    const { title, content, tags } = this.typed();
    const request = { title, content, ...(tags && { tags }) };
    const stored = this.note();
    const reply = stored ? api.updateNote(stored, request) : api.createNote(request, this.newId);
    const followed = tap<KnowledgeNote>({
      next: note => this.become(note),
      // Deleted elsewhere: what is written here becomes a new one.
      error: failure => errorStatusOf(failure) === 404 && this.become(null),
    });
    this.save(reply.pipe(followed), handlers);
  }

  private become(note: KnowledgeNote | null) {
    this._note.set(note);
    this.moveTo(note?.id);
  }
}
