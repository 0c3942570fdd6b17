/*
 * Runs forms built on `Draft` and `RecordDraft` against a fake server and checks what the form
 * shows, what stays in `localStorage` and which key goes out. `signedIn` starts the app anew; as
 * `localStorage` outlives it within a test, a second call stands for a reload. `openForm` and
 * `openNote` make a form in the running app, so they come after it. `next` waits for the request
 * at a path, which the test can then end with `confirm`, `flush` or `lose`.
 */
import { TestBed } from '@angular/core/testing';
import type { TestRequest } from '@angular/common/http/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { KnowledgeEndpoints, KnowledgeNote } from '#contract/knowledge';
import { serverApi } from '#app/core/api/server-api';
import { pause, reza, sara, sessionOf, startApp, success } from '#app/core/session/testing/session-fixture';
import { Draft } from './draft';
import { RecordDraft } from './record-draft';

// Kept texts would otherwise be restored into the forms of the next test.
beforeEach(() => localStorage.clear());

const path = '/knowledge/decks/1/cards';

/** The form for a new card as it opens, with what it holds. */
async function openForm() {
  const form = TestBed.runInInjectionContext(() => {
    const ask = serverApi<KnowledgeEndpoints>();
    const draft = new Draft('card/1', { front: '', back: '' });
    // Without an argument it saves what the form holds, which is how a test saves the same text
    // again.
    const save = (front = draft.value().front) => {
      draft.edit({ front });
      draft.save((body, newId) => ask('POST /knowledge/decks/:id/cards', { path: { id: '1' }, body, newId }));
    };
    return { draft, save, front: () => draft.value().front };
  });
  // The constructor looks for kept texts asynchronously; only after this pause are they back in
  // the form.
  await pause();
  return form;
}

async function signedIn(user = sara) {
  const app = startApp();
  await app.begin(user);
  return app;
}

/** The card, and the key of its request. */
const sent = ({ request: { body, headers } }: TestRequest) => [
  (body as { front: string }).front,
  headers.get('Idempotency-Key'),
];
const confirm = (request: TestRequest) => request.flush(success({ id: '7' }));
const lose = (request: TestRequest) => request.error(new ProgressEvent('error'));
const isNothingKept = () => localStorage.getItem('ketavo_unsaved_texts') === null;

it('keeps its text until the server has it, also after a reload, and sends it again with the same key', async () => {
  const before = await signedIn();
  const first = await openForm();
  first.save('cell ');
  const lost = await before.next(path);
  lose(lost);
  first.save();
  const again = await before.next(path);
  lose(again);
  expect([first.front(), sent(again)]).toEqual(['cell ', sent(lost)]);

  const { next, asked } = await signedIn();
  const { save, front } = await openForm();
  expect([front(), asked(path)]).toEqual(['cell ', 0]); // nothing is sent behind its back
  save();
  const last = await next(path);
  expect(sent(last)).toEqual(sent(lost));
  confirm(last);
  expect([front(), isNothingKept()]).toEqual(['', true]);
  // The confirmed save has emptied `tries`, so even the same text is a new card with a new key.
  save('cell ');
  expect(sent(await next(path))).not.toEqual(sent(lost));
});

it('what is typed over a text whose answer was lost is something new', async () => {
  const { next } = await signedIn();
  const { save } = await openForm();
  save('apple');
  const apple = await next(path);
  lose(apple);
  save('pear');
  const pear = await next(path);
  expect(sent(pear)).toEqual(['pear', expect.not.stringContaining(String(sent(apple)[1]))]);
  lose(pear);
  // `tries` still holds both texts, each with its key, so going back to the first finds the first
  // key again.
  save('apple'); // may be there already
  expect(sent(await next(path))).toEqual(sent(apple));
});

it('what is typed while the text before it is saved stays, and is the next thing', async () => {
  const { next } = await signedIn();
  const { draft, save, front } = await openForm();
  save('cell');
  const first = await next(path);
  // The key is being sent, so `edit` moves on to a new one. The answer then drops only the old
  // entry and leaves the new text alone.
  draft.edit({ front: 'force' });
  confirm(first);
  expect([front(), (await openForm()).front()]).toEqual(['force', 'force']);
  save();
  expect(sent(await next(path))[1]).not.toBe(sent(first)[1]);
});

it('what is saved while another text is on its way is sent in turn, and what fails is in the form again', async () => {
  const { next, asked } = await signedIn();
  const { save, front } = await openForm();
  // Each `edit` after the first finds its key being sent and begins the next, so three texts wait
  // under three keys while the form shows the last.
  for (const text of ['first', 'second', 'third']) save(text);
  const first = await next(path);
  expect([sent(first)[0], asked(path), front()]).toEqual(['first', 0, 'third']);
  // The first text can't return yet, as the form still holds the third. Once the third is
  // confirmed the form is empty, and `comeBack` finds the first among `others`, no longer being
  // sent and still unsaved.
  lose(first);
  confirm(await next(path));
  confirm(await next(path));
  expect(front()).toBe('first');
});

it('is there for the same student after the session has ended, and for nobody else', async () => {
  const { session, answer, next, asked } = await signedIn();
  const { draft, save } = await openForm();
  draft.edit({ front: 'cell' });
  const ended = session.logout();
  await answer('/identity/logout');
  await ended;
  // The draft took its owner's id when it was made, so what is typed after the logout is still
  // kept under the first student.
  draft.edit({ back: 'یاخته' }); // the screen is still open
  save();
  lose(await next(path));
  session.login('09121234568', 'secret').subscribe();
  await answer('/identity/login', sessionOf(reza));
  await pause();
  // Signing in as somebody else sends nothing that the first student left, and the form looks
  // under another owner's keys.
  expect(asked(path)).toBe(0);
  expect((await openForm()).front()).toBe('');

  await signedIn();
  const { draft: found } = await openForm();
  expect(found.value()).toEqual({ front: 'cell', back: 'یاخته' });
  found.discard();
  expect((await openForm()).front()).toBe('');
});

it('another tab that is writing goes on with its own text', async () => {
  await signedIn();
  (await openForm()).draft.edit({ front: 'cell' });
  // The entries are stored by draft key, and the only one so far is that of the first form.
  const [name] = Object.keys(JSON.parse(localStorage.getItem('ketavo_unsaved_texts')!) as object);
  await signedIn(); // the next page
  // Reports the first form's key as a held lock, as if a tab that is still open were writing
  // there. Its text must then not be restored here.
  const locks = { query: async () => ({ held: [{ name }] }), request: async () => {} };
  // Inherits from the real navigator, so that only `locks` is replaced.
  vi.stubGlobal('navigator', Object.assign(Object.create(navigator) as Navigator, { locks }));
  try {
    const { draft, front } = await openForm();
    expect(front()).toBe('');
    draft.edit({ front: 'force' });
  } finally {
    vi.unstubAllGlobals();
  }
  // Both texts are kept side by side: the new form has written under its own key and not over the
  // other's.
  expect(localStorage.getItem('ketavo_unsaved_texts')).toMatch(/cell.*force/);
});

it('saves also where the browser keeps nothing', async () => {
  const { next } = await signedIn();
  // Each write fails as on a full device; the request must go out and the form must empty all the
  // same.
  const write = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  try {
    const { save, front } = await openForm();
    save('cell');
    confirm(await next(path));
    expect(front()).toBe('');
  } finally {
    write.mockRestore();
  }
});

const note = (title: string) => ({ id: '1', title, content: '' }) as KnowledgeNote;

/**
 * With a stored note the form edits it and saves by PUT; with null it begins a new one by POST.
 */
async function openNote(stored: KnowledgeNote | null) {
  const draft = TestBed.runInInjectionContext(
    () => new RecordDraft('note', { title: stored?.title ?? '' }, stored),
  );
  const ask = TestBed.runInInjectionContext(() => serverApi<KnowledgeEndpoints>());
  const save = (title: string) => {
    draft.edit({ title });
    draft.saveRecord(({ title }, stored, newId) => {
      const body = { title, content: '' };
      return stored
        ? ask('PUT /knowledge/notes/:id', { path: { id: stored.id }, body })
        : ask('POST /knowledge/notes', { body, newId });
    });
  };
  await pause();
  return { draft, save };
}

// Each row gives the name of the case, the title stored by the time the form is opened again, and
// the title typed last. The form opens on the first row's stored title, sends another and loses
// the answer, so it can't tell which of the two the server has.
it.each([
  ['as before', 'حد', 'حد و پیوستگی'],
  ['as it was sent', 'مشتق', 'حد و پیوستگی'],
  ['as it was sent, and typed back since', 'مشتق', 'حد'],
  ['otherwise, by another device', 'انتگرال', 'حد و پیوستگی'],
  ['as it was typed last', 'حد و پیوستگی', 'حد و پیوستگی'],
])('what was typed after a lost save is offered when the record is stored %s', async (...given) => {
  const [, stored, typed] = given;
  const { next } = await signedIn();
  const first = await openNote(note('حد'));
  first.save('مشتق');
  first.draft.edit({ title: typed });
  lose(await next('/knowledge/notes/1'));

  const { draft } = await openNote(note(stored));
  // The stored title is shown, and the typed one is only offered, so that a change from another
  // device is not overwritten unseen.
  expect([draft.value().title, !!draft.offered()]).toEqual([stored, typed !== stored]);
  // A kept text equal to the record has nothing left to save, so it is dropped on opening.
  if (typed === stored) return expect(isNothingKept()).toBe(true);
  draft.edit({ title: 'فیزیک' });
  // `restore` swaps: the form's own text goes under the offered key before the offered one is
  // shown. A second call therefore brings it back.
  draft.restore();
  expect(draft.value().title).toBe(typed);
  draft.restore(); // what was in the form was offered in turn
  expect(draft.value().title).toBe('فیزیک');
  draft.forget();
  expect(draft.offered()).toBeUndefined();
});

it('what is typed while a new record is saved belongs to it', async () => {
  const { next } = await signedIn();
  const { draft, save } = await openNote(null);
  save('حد');
  const made = await next('/knowledge/notes');
  draft.edit({ title: 'حد و پیوستگی' });
  made.flush(success(note('حد')));
  // A blank form opened now stays blank: the title typed meanwhile is not taken for another new
  // note.
  expect((await openNote(null)).draft.value().title).toBe('');
  save('حد و پیوستگی');
  // The second save goes to the note just made, by its id, and doesn't make a second one.
  (await next('/knowledge/notes/1')).flush(success(note('حد و پیوستگی')));
  expect(isNothingKept()).toBe(true);
});
