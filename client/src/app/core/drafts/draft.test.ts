import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { defer, NEVER, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { reza, sara, startApp } from '#app/core/session/testing/session-fixture';
import { Draft } from './draft';
import { RecordDraft } from './record-draft';

type App = ReturnType<typeof startApp>;

beforeEach(() => localStorage.clear());

/** The form as it opens, with what it holds. */
function openForm() {
  const draft = TestBed.runInInjectionContext(() => new Draft('card/1', { front: '', back: '' }));
  return { draft, front: draft.fields.front, back: draft.fields.back };
}

async function signedIn(user = sara): Promise<App> {
  const app = startApp();
  await app.begin(user);
  return app;
}

it('is there for the same student after the session has ended, and for nobody else', async () => {
  const { session, answer } = await signedIn();
  const { draft, front, back } = openForm();
  front.set('cell');
  draft.save(
    throwError(() => new Error()),
    {},
  );
  const ended = session.logout();
  await answer('/identity/logout');
  await ended;
  back.set('یاخته'); // the screen is still open
  TestBed.tick();

  await signedIn(reza);
  expect(openForm().draft.typed()).toEqual({ front: '', back: '' });
  await signedIn();
  expect(openForm().draft.typed()).toEqual({ front: 'cell', back: 'یاخته' });
});

it('is there when the session ended while it was typed, unless the form was closed', async () => {
  const { session, answer } = await signedIn();
  const [open, closed] = [openForm(), openForm()];
  open.front.set('cell');
  closed.front.set('force');
  closed.draft.close();
  const ended = session.logout();
  await answer('/identity/logout');
  await ended;
  await signedIn();
  expect(openForm().front()).toBe('cell');
  openForm().draft.discard();
  expect(openForm().front()).toBe('');
});

it('is there after the app was closed during a save, but not in a form opened meanwhile', async () => {
  await signedIn();
  const { draft, front } = openForm();
  front.set('cell');
  draft.save(NEVER, {});
  expect(openForm().front()).toBe('');
  await signedIn();
  expect(openForm().front()).toBe('cell');
});

it('is gone once the server has it, also when the screen was left', async () => {
  await signedIn();
  const { draft, front } = openForm();
  front.set('cell');
  const reply = new Subject<string>();
  draft.save(reply, {});
  reply.next('saved');
  reply.complete();
  expect(draft.isUnsaved).toBe(false);
  expect(openForm().front()).toBe('');
});

it.each([
  ['emptied', ({ front }: ReturnType<typeof openForm>) => front.set(' ')],
  ['discarded', ({ draft }: ReturnType<typeof openForm>) => draft.discard()],
])('does not come back once it was %s', async (_, giveUp) => {
  await signedIn();
  const form = openForm();
  form.front.set('cell');
  form.draft.save(
    throwError(() => new Error()),
    {},
  );
  expect(openForm().front()).toBe('cell');
  giveUp(form);
  TestBed.tick();
  expect(openForm().front()).toBe('');
});

it('is there after a reload though it was never saved, and each of two tabs makes a thing of its own', async () => {
  await signedIn();
  const first = openForm();
  first.front.set('cell');
  TestBed.tick();
  const second = openForm();
  expect(second.front()).toBe('cell');
  expect(second.draft.newId).not.toBe(first.draft.newId);
});

it('is another thing once everything was deleted after a lost answer', async () => {
  await signedIn();
  const { draft, front } = openForm();
  const { newId } = draft;
  const lose = () =>
    draft.save(
      throwError(() => new Error()),
      {},
    );
  front.set('cell');
  lose();
  front.set('cells');
  TestBed.tick();
  expect(draft.newId).toBe(newId);
  front.set('');
  TestBed.tick();
  front.set('force');
  expect(draft.newId).not.toBe(newId);
});

it('is for the next thing once a list shows that the last one was saved without an answer', async () => {
  await signedIn();
  const { draft, front } = openForm();
  const list = signal<{ id: string; front: string; back: string | null }[]>([]);
  TestBed.runInInjectionContext(() => draft.watch(list));
  const saveInVain = (text: string) => {
    front.set(text);
    draft.save(
      throwError(() => new Error()),
      {},
    );
    return draft.newId;
  };
  const first = saveInVain('cell');
  list.set([{ id: first, front: 'cell', back: null }]);
  TestBed.tick();
  expect([front(), localStorage.getItem('ketavo_unsaved_texts')]).toEqual(['', null]);

  const second = saveInVain('force');
  expect(second).not.toBe(first);
  saveInVain('work'); // is not there yet
  list.set([{ id: second, front: 'force', back: null }]);
  TestBed.tick();
  expect([front(), draft.newId]).toEqual(['work', second]);
});

it('sends every entry in turn that was saved while another one was on its way', async () => {
  await signedIn();
  const { draft, front } = openForm();
  const replies = new Map<string, Subject<string>>();
  const save = (text: string) => {
    front.set(text);
    const request = defer(() => {
      replies.set(text, new Subject());
      return replies.get(text)!;
    });
    draft.save(request, { done: () => draft.clearSaved() });
    TestBed.tick();
  };
  const answer = (text: string) => {
    replies.get(text)!.next('saved');
    replies.get(text)!.complete();
  };
  for (const text of ['first', 'first', 'second', 'third']) save(text);
  expect([...replies.keys(), front()]).toEqual(['first', '']);
  expect(Object.values(JSON.parse(localStorage.getItem('ketavo_unsaved_texts')!) as object)).toHaveLength(3);
  answer('first');
  expect([...replies.keys()]).toEqual(['first', 'second']);
  replies.get('second')!.error(new Error());
  expect(front()).toBe('second');
  draft.save(of('saved'), { done: () => draft.clearSaved() });
  answer('third');
  expect([front(), localStorage.getItem('ketavo_unsaved_texts')]).toEqual(['', null]);
});

it('of a record keeps only what was changed, as the rest may change elsewhere', async () => {
  await signedIn();
  const open = (record: { bio: string; isPublic: boolean }) =>
    TestBed.runInInjectionContext(() => new RecordDraft('profile', record, '1'));
  const first = open({ bio: '', isPublic: true });
  first.edit({ bio: 'یاخته' });
  TestBed.tick();
  const second = open({ bio: '', isPublic: false });
  expect([second.value(), second.isEdited()]).toEqual([{ bio: 'یاخته', isPublic: false }, true]);
  second.discard();
  expect(open({ bio: '', isPublic: false }).isEdited()).toBe(false);
});
