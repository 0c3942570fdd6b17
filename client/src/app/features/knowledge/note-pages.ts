import { inject } from '@angular/core';
import { filter, map } from 'rxjs';
import type { KnowledgeNote } from '#contract/knowledge';
import { isFullPage, NOTE_PAGE } from '#contract/rules/note-page';
import { type PagedList, pagedList } from '#app/core/api/paged-list';
import { revalidation } from '#app/core/revalidation';
import { KnowledgeApi } from './knowledge-api';

/** The notes that hold what is sought, page by page. */
export function notePages(search = () => '') {
  const api = inject(KnowledgeApi);
  const list: PagedList<KnowledgeNote> = pagedList<KnowledgeNote, string, string>({
    question: search,
    ask: (text, before) =>
      api.getNotes(undefined, text, before).pipe(
        map(notes => ({
          items: notes ?? [],
          next: notes && isFullPage(notes) ? notes.at(-1)!.id : null,
        })),
      ),
    // Whoever has scrolled through more keeps their place.
    reloadOn: revalidation.pipe(filter(() => list.items().length <= NOTE_PAGE)),
    fallback: 'یادداشت‌ها باز نشد.',
  });
  return list;
}
