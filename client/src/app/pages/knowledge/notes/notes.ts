import {
  DestroyRef,
  effect,
  inject,
  Injectable,
  Injector,
  runInInjectionContext,
  signal,
  untracked,
} from '@angular/core';
import type { KnowledgeNote } from '#contract/knowledge';
import { errorMessage, errorStatusOf } from '#app/core/api/error-message';
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { notePages } from '#app/features/knowledge/note-pages';
import { ErrorBanner } from '../error-banner';
import { NoteDraft } from './note-draft';

const DEBOUNCE_MS = 300;

/** The student's notes as the screen shows them, and the one that is being written. */
@Injectable()
export class Notes {
  private readonly api = inject(KnowledgeApi);
  private readonly banner = inject(ErrorBanner);
  private readonly injector = inject(Injector);

  readonly searchQuery = signal('');
  /** What the list was asked for last. */
  private readonly search = signal('');
  private searchTimer?: ReturnType<typeof setTimeout>;
  readonly list = notePages(this.search);

  private readonly _draft = signal<NoteDraft | null>(null);
  /** Null while the list is shown. */
  readonly draft = this._draft.asReadonly();

  private readonly scrollMemory = inject(ScrollMemory);
  private backToList?: () => void;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.searchTimer));
    effect(() => {
      const notes = this.list.items();
      untracked(() => this.renewDraft(notes));
    });
  }

  searchNotes(query: string) {
    this.searchQuery.set(query);
    clearTimeout(this.searchTimer);
    this.searchTimer = setTimeout(() => this.search.set(query), DEBOUNCE_MS);
  }

  loadNotes() {
    clearTimeout(this.searchTimer);
    this.search.set(this.searchQuery());
    this.list.reload();
  }

  /** Without a note it opens for a new one. */
  openEditor(note: KnowledgeNote | null = null) {
    this.closeEditor();
    this.backToList = this.scrollMemory.keepPlace();
    this._draft.set(this.draftFor(note));
  }

  /** What was not saved is there when the note is opened again, or the next new one is begun. */
  closeEditor() {
    this._draft.set(null);
    this.backToList?.();
    delete this.backToList;
  }

  saveNote() {
    const draft = this._draft();
    if (!draft?.value().title.trim()) return;
    const stored = draft.stored();
    draft.saveNote(this.api, {
      done: note => {
        this.show(note);
        // What was typed while the server was asked stays open, to be saved as well.
        if (!draft.isEdited() && this._draft() === draft) this.closeEditor();
      },
      failed: failure => {
        if (stored && errorStatusOf(failure) === 404) this.hide(stored);
        this.banner.flash(errorMessage(failure, 'ذخیره یادداشت انجام نشد.'));
      },
    });
  }

  deleteNote() {
    const draft = this._draft();
    const note = draft?.stored();
    if (!draft || !note) return;
    this.api.deleteNote(note.id).subscribe({
      next: () => {
        this.hide(note);
        draft.discard();
        if (this._draft() === draft) this.closeEditor();
      },
      error: failure => this.banner.flash(errorMessage(failure, 'حذف یادداشت انجام نشد.')),
    });
  }

  /** What is open and untouched, or was saved without an answer, follows what was written elsewhere, or the next save would undo that. */
  private renewDraft(notes: readonly KnowledgeNote[]) {
    const draft = this._draft();
    const open = draft?.stored();
    const newest = notes.find(({ id }) => id === open?.id);
    if (!newest || JSON.stringify(newest) === JSON.stringify(open)) return;
    if (draft!.givesWayTo(newest)) this._draft.set(this.draftFor(newest));
  }

  private draftFor(note: KnowledgeNote | null) {
    return runInInjectionContext(this.injector, () => new NoteDraft(note));
  }

  private show(note: KnowledgeNote) {
    this.list.change(notes =>
      notes.some(({ id }) => id === note.id)
        ? notes.map(old => (old.id === note.id ? note : old))
        : [note, ...notes],
    );
  }

  private hide({ id }: KnowledgeNote) {
    this.list.change(notes => notes.filter(note => note.id !== id));
  }
}
