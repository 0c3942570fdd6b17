import { TestBed } from '@angular/core/testing';
import type { TestRequest } from '@angular/common/http/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { KnowledgeEndpoints } from '#contract/knowledge';
import { serverApi } from '#app/core/api/server-api';
import { pause, reza, sara, sessionOf, startApp, success } from '#app/core/session/testing/session-fixture';
import { Additions } from './additions';
import { Outbox } from './outbox';
import { RecordDraft } from './record-draft';

type App = ReturnType<typeof startApp>;

beforeEach(() => localStorage.clear());

const path = '/knowledge/decks/1/cards';

/** The form as it opens, with what it holds. */
function openForm() {
  return TestBed.runInInjectionContext(() => {
    const ask = serverApi<KnowledgeEndpoints>();
    const draft = new Additions('card/1', { front: '', back: '' });
    const { front, back } = draft.fields;
    const stored: string[] = [];
    const save = (text = front()) => {
      front.set(text);
      draft.save(
        newId => ask('POST /knowledge/decks/:id/cards', { path: { id: '1' }, body: draft.typed(), newId }),
        {
          done: card => stored.push(card.front),
        },
      );
      TestBed.tick();
    };
    return { draft, front, back, save, stored };
  });
}

async function signedIn(user = sara): Promise<App> {
  const app = startApp();
  await app.begin(user);
  return app;
}

const sendAgain = () => TestBed.inject(Outbox).sendAgain();

/** The card, its id, and whether it may change one that is there. */
const whatIs = ({ request: { body, headers } }: TestRequest) => ({
  text: (body as { front: string }).front,
  id: headers.get('Idempotency-Key'),
  isEdit: !headers.has('If-None-Match'),
});

const confirm = (request: TestRequest) => {
  request.flush(
    success({ id: request.request.headers.get('Idempotency-Key'), ...(request.request.body as object) }),
  );
  TestBed.tick();
};
const lose = (request: TestRequest) => request.error(new ProgressEvent('error'));

it('is there for the same student after the session has ended, and for nobody else', async () => {
  const { session, answer } = await signedIn();
  const { front, back } = openForm();
  front.set('cell');
  TestBed.tick();
  const ended = session.logout();
  await answer('/identity/logout');
  await ended;
  back.set('یاخته'); // the screen is still open
  TestBed.tick();

  await signedIn(reza);
  expect(openForm().draft.typed()).toEqual({ front: '', back: '' });
  await signedIn();
  expect(openForm().draft.typed()).toEqual({ front: 'cell', back: 'یاخته' });
  openForm().draft.discard();
  expect(openForm().front()).toBe('');
});

it('what got no answer is sent again as it was, and the open form is for the next one after that', async () => {
  const { next } = await signedIn();
  const { save, front, stored } = openForm();
  save('cell ');
  const first = await next(path);
  lose(first);
  expect([front(), openForm().front()]).toEqual(['cell ', '']);
  sendAgain();
  const second = await next(path);
  expect(whatIs(second)).toEqual(whatIs(first));
  confirm(second);
  expect([front(), stored, localStorage.getItem('ketavo_unsaved_texts')]).toEqual(['', ['cell '], null]);
  save('force');
  expect(whatIs(await next(path)).id).not.toBe(whatIs(first).id);
});

it('what got no answer is sent after a reload, also of a page that was closed during the save', async () => {
  const before = await signedIn();
  openForm().save('cell');
  const first = whatIs(await before.next(path));
  const { next, asked } = await signedIn();
  expect(openForm().front()).toBe('');
  sendAgain();
  const second = await next(path);
  expect(whatIs(second)).toEqual(first);
  confirm(second);
  sendAgain();
  expect(asked(path)).toBe(0);
});

it('what is typed over a text whose answer was lost is a new thing beside it', async () => {
  const { next } = await signedIn();
  const { save, front } = openForm();
  save('apple');
  const apple = await next(path);
  lose(apple);
  expect(front()).toBe('apple');
  save('pear');
  const pear = await next(path);
  expect(whatIs(pear)).toMatchObject({ text: 'pear', isEdit: false });
  expect(whatIs(pear).id).not.toBe(whatIs(apple).id);
  confirm(pear);
  expect(whatIs(await next(path))).toEqual(whatIs(apple));
});

it('what is saved when the session has just ended is sent after the next sign-in', async () => {
  const { session, answer } = await signedIn();
  const { save } = openForm();
  const ended = session.logout();
  await answer('/identity/logout');
  await ended;
  save('cell');

  const { next } = await signedIn();
  sendAgain();
  expect(whatIs(await next(path))).toMatchObject({ text: 'cell' });
});

it('whoever deletes everything after a lost answer gives it up, and goes on with something else', async () => {
  const { next, asked } = await signedIn();
  const { save, front } = openForm();
  save('cell');
  const first = await next(path);
  lose(first);
  front.set(' ');
  TestBed.tick();
  sendAgain();
  expect(asked(path)).toBe(0);
  save('force');
  expect(whatIs(await next(path))).toMatchObject({ text: 'force', isEdit: false });
});

it('what is refused when it is sent again is back in the form', async () => {
  const before = await signedIn();
  openForm().save('cell');
  lose(await before.next(path));
  const { refuse } = await signedIn();
  sendAgain();
  await refuse(path, 409);
  expect(openForm().front()).toBe('cell');
});

it('sends every entry in turn that was saved while another one was on its way', async () => {
  const { next, asked } = await signedIn();
  const { save, front, stored } = openForm();
  for (const text of ['first', 'second', 'third']) save(text);
  expect(front()).toBe('');
  confirm(await next(path));
  confirm(await next(path));
  confirm(await next(path));
  expect(asked(path)).toBe(0);
  expect([stored, localStorage.getItem('ketavo_unsaved_texts')]).toEqual([
    ['first', 'second', 'third'],
    null,
  ]);
});

it('what waits at a sign-out is never sent for the next student', async () => {
  const { next, asked, session, answer } = await signedIn();
  const { save } = openForm();
  for (const text of ['first', 'second', 'third']) save(text);
  lose(await next(path));
  const slow = await next(path);
  const ended = session.logout();
  await answer('/identity/logout');
  await ended;
  session.login('09121234568', 'secret').subscribe();
  await answer('/identity/login', sessionOf(reza));
  lose(slow);
  await pause();
  expect(asked(path)).toBe(0);
});

it('what was saved behind an entry that is refused is sent all the same', async () => {
  const { next, refuse } = await signedIn();
  const { save } = openForm();
  save('first');
  save('second');
  await refuse(path, 409);
  expect(whatIs(await next(path))).toMatchObject({ text: 'second' });
});

it('a second tap while the first try is sent again leaves the form free', async () => {
  const { next } = await signedIn();
  const { save, draft } = openForm();
  save('cell');
  lose(await next(path));
  sendAgain();
  const again = await next(path);
  save('cell');
  confirm(again);
  expect(draft.saving.busy()).toBe(false);
  save('force');
  expect(whatIs(await next(path))).toMatchObject({ text: 'force', isEdit: false });
});

it('whoever closes the form after a lost answer finds it empty, and makes something new', async () => {
  const { next } = await signedIn();
  const { save, draft, front } = openForm();
  save('cell');
  const first = await next(path);
  lose(first);
  draft.discard();
  TestBed.tick();
  expect(front()).toBe('');
  save('force');
  expect(whatIs(await next(path)).id).not.toBe(whatIs(first).id);
});

it('saves also where the browser keeps nothing', async () => {
  const { next } = await signedIn();
  const write = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  try {
    const { save, stored } = openForm();
    save('cell');
    confirm(await next(path));
    expect(stored).toEqual(['cell']);
  } finally {
    write.mockRestore();
  }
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

it.each([
  ['as before', 'حد', 'حد و پیوستگی'],
  ['as it was sent', 'مشتق', 'حد و پیوستگی'],
  ['as it was sent, and typed back since', 'مشتق', 'حد', 'حد'],
  ['as it was typed last', 'حد و پیوستگی', 'حد و پیوستگی'],
  ['otherwise, by another device', 'انتگرال', 'انتگرال'],
])(
  'what was typed after a lost save shows when the record is stored %s, unless that is newer',
  async (...given) => {
    const [, stored, shown, typed = 'حد و پیوستگی'] = given;
    const { next } = await signedIn();
    const open = (title: string) =>
      TestBed.runInInjectionContext(() => new RecordDraft('note', { title }, '1'));
    const first = open('حد');
    first.edit({ title: 'مشتق' });
    const ask = TestBed.runInInjectionContext(() => serverApi<KnowledgeEndpoints>());
    const body = { title: 'مشتق', content: '' };
    first.save(() => ask('PUT /knowledge/notes/:id', { path: { id: '1' }, body }), {});
    first.edit({ title: typed });
    TestBed.tick();
    lose(await next('/knowledge/notes/1'));
    const second = open(stored);
    TestBed.tick();
    expect([second.value().title, second.isEdited()]).toEqual([shown, shown !== stored]);
    expect(localStorage.getItem('ketavo_unsaved_texts')?.includes('حد') ?? false).toBe(shown !== stored);
  },
);
