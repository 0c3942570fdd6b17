/*
 * Puts notes and decks of cards behind two tabs. The services are provided here, so the lists, the
 * editor and the review below share one instance of each, which goes when the page goes. The
 * template reads signals taken from those services, and the only state of the page itself is the
 * index of the active tab.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { DeckList } from './decks/deck-list';
import { DeckReview } from './decks/deck-review';
import { Decks } from './decks/decks';
import { ReviewView } from './decks/review-view';
import { ErrorBanner } from './error-banner';
import { NoteEditor } from './notes/note-editor';
import { NoteList } from './notes/note-list';
import { Notes } from './notes/notes';

/** Notes, and decks of cards with their review. */
@Component({
  selector: 'app-knowledge',
  imports: [DeckList, NoteEditor, NoteList, PageHeader, ReviewView, Tabs],
  providers: [DeckReview, Decks, ErrorBanner, Notes],
  templateUrl: './knowledge-page.html',
  styleUrl: './knowledge-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class KnowledgePage {
  private readonly notes = inject(Notes);
  private readonly review = inject(DeckReview);
  protected readonly banner = inject(ErrorBanner).text;
  protected readonly isWriting = this.notes.draft;
  protected readonly reviewState = this.review.state;
  protected readonly activeTab = signal(0);
  protected readonly names = ['یادداشت‌ها', 'فلش‌کارت'];
  protected readonly icons = ['document', 'flashcard'];
  protected readonly ids = ['notes-tab', 'decks-tab'];

  constructor() {
    inject(Decks); // both lists are on their way from the first moment
  }

  /**
   * Both calls run whichever tab is chosen. Without them a note left open would still stand in
   * place of its list on return.
   */
  protected switchTab(tab: number) {
    this.activeTab.set(tab);
    this.notes.closeEditor();
    this.review.endReview();
  }
}
