import { inject, signal } from '@angular/core';
import type { KnowledgeNote, NoteRequest } from '#contract/knowledge';
import { saving } from '#app/core/api/saving';
import { UnsavedTexts } from '#app/features/knowledge/unsaved-texts';

const NEW = 'new-note/';

type Typed = Record<'title' | 'content' | 'tags', string>;

/** What is written in the editor, from opening it to closing it. */
export class NoteDraft {
  private readonly unsaved = inject(UnsavedTexts);
  readonly saving = saving();
  /** As it is on the server; null for a new one. */
  readonly note = signal<KnowledgeNote | null>(null);
  readonly title = signal('');
  readonly content = signal('');
  readonly tags = signal('');
  /** Names what is written here among the unsaved texts. */
  key: string;

  constructor(note: KnowledgeNote | null) {
    const [key, typed] = this.unsaved.find<Typed>(note ? keyOf(note) : NEW) ?? [];
    this.key = key ?? (note ? keyOf(note) : newKey());
    this.note.set(note);
    this.title.set(typed?.title ?? note?.title ?? '');
    this.content.set(typed?.content ?? note?.content ?? '');
    this.tags.set(typed?.tags ?? note?.tags ?? '');
  }

  typed(): Typed {
    return { title: this.title(), content: this.content(), tags: this.tags() };
  }

  wasSaved(note: KnowledgeNote) {
    this.note.set(note);
    this.key = keyOf(note);
  }

  /** The note was deleted elsewhere: what is written here becomes a new one. */
  becomeNew() {
    this.unsaved.drop(this.key);
    this.note.set(null);
    this.key = newKey();
    this.unsaved.keep(this.key, this.typed());
  }

  /** What could not be saved stays, with what was typed since, unless everything was wiped out. */
  leave() {
    if (!this.unsaved.find(this.key)) return;
    if (Object.values(this.typed()).some(text => text.trim())) this.unsaved.keep(this.key, this.typed());
    else this.unsaved.drop(this.key);
  }
}

export const toRequest = ({ title, content, tags }: Typed): NoteRequest => ({
  title,
  content,
  ...(tags && { tags }),
});

const newKey = () => NEW + crypto.randomUUID();
const keyOf = ({ id }: KnowledgeNote) => `note/${id}`;
