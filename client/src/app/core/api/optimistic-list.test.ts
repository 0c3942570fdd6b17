/*
 * Lays two edits over one list and answers them by hand through subjects, so that the test decides
 * which fails and which arrives.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { OptimisticList } from './optimistic-list';

it('takes back a refused edit alone, at its place', () => {
  const items = signal(['a', 'b', 'c'].map(id => ({ id, liked: false })));
  const list = new OptimisticList({ data: items, change: edit => items.update(edit) });
  const shown = () =>
    list
      .items()
      .map(({ id, liked }) => (liked ? id.toUpperCase() : id))
      .join('');
  const [removal, like] = [new Subject<void>(), new Subject<void>()];

  list.remove('b', removal);
  list.update('a', { liked: true }, like);
  expect(shown()).toBe('Ac');
  items.update(old => [{ id: 'new', liked: false }, ...old]);
  // The shown list is computed anew from the source and the edits left, so b returns between a and
  // c, below the new item.
  removal.error(new HttpErrorResponse({ status: 409 }));
  expect(shown()).toBe('newAbc');
  like.next();
  expect([shown(), items()[1]!.liked]).toEqual(['newAbc', true]);
});
