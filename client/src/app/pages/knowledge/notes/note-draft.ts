import type { KnowledgeNote } from '#contract/knowledge';
import { errorStatusOf } from '#app/core/api/error-message';
import type { SavingHandlers } from '#app/core/api/saving';
import { RecordDraft } from '#app/core/drafts/record-draft';
import type { KnowledgeApi } from '#app/features/knowledge/knowledge-api';

const formOf = (note: KnowledgeNote | null) => {
  const { title = '', content = '', tags } = note ?? {};
  return { title, content, tags: tags ?? '' };
};
type NoteForm = ReturnType<typeof formOf>;

/** What is written in the editor, from opening it to closing it. */
export class NoteDraft extends RecordDraft<NoteForm, KnowledgeNote> {
  constructor(note: KnowledgeNote | null) {
    super('note', formOf(note), note);
  }

  /** Nothing is lost when this note is opened in its place. */
  givesWayTo(note: KnowledgeNote): boolean {
    return !this.isEdited() || JSON.stringify(formOf(note)) === JSON.stringify(this.value());
  }

  saveNote(api: KnowledgeApi, handlers: SavingHandlers<KnowledgeNote>) {
    const ask = ({ title, content, tags }: NoteForm, note: KnowledgeNote | null, key: string) => {
      const request = { title, content, ...(tags && { tags }) };
      return note ? api.updateNote(note, request) : api.createNote(request, key);
    };
    this.saveRecord(ask, {
      ...handlers,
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

  /** A note may be written on after a try, or get another title; one with another title and text is another one. */
  protected override isSame({ title, content }: NoteForm, now: NoteForm): boolean {
    return title === now.title || (!!content && now.content.startsWith(content));
  }
}
