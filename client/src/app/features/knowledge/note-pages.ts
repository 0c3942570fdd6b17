/*
 * Loads the notes matching a search text in pages: the last id of a full page leads to the next,
 * and a shorter page ends the list. Call it where you may inject.
 */
import { inject } from '@angular/core';
import { map } from 'rxjs';
import type { KnowledgeNote } from '#contract/knowledge';
import { isFullPage } from '#contract/rules/note-page';
import { pagedList } from '#app/core/api/paged-list';
import { revalidation } from '#app/core/revalidation';
import { KnowledgeApi } from './knowledge-api';

/** The notes that hold what is sought, page by page. */
export function notePages(search = () => '') {
  const api = inject(KnowledgeApi);
  return pagedList<KnowledgeNote, string, string>({
    question: search,
    // A missing reply counts as an empty last page.
    ask: (text, before) =>
      api.getNotes(undefined, text, before).pipe(
        map(notes => ({
          items: notes ?? [],
          next: notes && isFullPage(notes) ? notes.at(-1)!.id : null,
        })),
      ),
    reloadOn: revalidation,
    fallback: 'یادداشت‌ها باز نشد.',
  });
}
