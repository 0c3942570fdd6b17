/*
 * Drives the real Notes service without a server or a component. The API is a proxy that lists
 * each request beside a Subject, and a test replies when it chooses, so slow, failed and late
 * answers can be played in an exact order. Each test begins with open(), which answers the first
 * getNotes, then works through the draft and compares sent() with the requests that still wait.
 * settle() lets effects and promises finish before their results are expected.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { defer, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { KnowledgeNote } from '#contract/knowledge';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { ErrorBanner } from './error-banner';
import { Notes } from './notes/notes';

type Request = [name: string, ...given: unknown[]];

/** What was asked, to be answered by hand. */
let asked: { request: Request; reply: Subject<unknown> }[];
let notes: Notes;

beforeEach(() => {
  // Unsaved texts are kept in localStorage, so one test's leftovers would otherwise be offered to
  // the next.
  localStorage.clear();
  asked = [];
  const api = new Proxy(
    {},
    {
      // Whatever method is asked for exists, and its name becomes the first entry of the request.
      get:
        (_, name: string) =>
        (...given: unknown[]) => {
          // Nothing is listed until somebody subscribes, as with a real HTTP call, and each
          // subscription gets a reply of its own.
          return defer(() => {
            const reply = new Subject<unknown>();
            asked.push({ request: [name, ...given], reply });
            return reply;
          });
        },
    },
  );
  TestBed.configureTestingModule({
    providers: [
      Notes,
      ErrorBanner,
      { provide: KnowledgeApi, useValue: api },
      { provide: AuthSessionService, useValue: { user: signal({ id: 'sara' }) } },
    ],
  });
  notes = TestBed.inject(Notes);
});

// Only the search test fakes the clock; settle() waits on a real timeout and would hang if the
// fake one stayed.
afterEach(() => vi.useRealTimers());

const note = (id: string, title: string): KnowledgeNote => {
  return {
    id,
    title,
    content: '',
    tags: null,
    subjectId: null,
    subjectName: null,
    createdAt: '2026-12-26T10:00Z',
  };
};

/**
 * The first tick runs pending effects, the timeout lets promises resolve, and the second tick runs
 * the effects that those have set off.
 */
const settle = async () => {
  TestBed.tick();
  await new Promise(resolve => setTimeout(resolve));
  TestBed.tick();
};

/**
 * Takes the oldest request of that name out of the list, so sent() shows only what is still
 * unanswered.
 */
async function answer(name: string, data: unknown) {
  const index = asked.findIndex(({ request }) => request[0] === name);
  const [{ reply }] = asked.splice(index, 1) as [(typeof asked)[0]];
  if (data instanceof HttpErrorResponse) reply.error(data);
  else reply.next(data);
  // After an error this does nothing, since a Subject ends only once.
  reply.complete();
  await settle();
}

async function open(...stored: KnowledgeNote[]) {
  await settle();
  await answer('getNotes', stored);
}

const titles = () => notes.list.items().map(({ title }) => title);
const sent = () => asked.map(({ request }) => request);
/**
 * Status 0 is what Angular reports when no answer came at all.
 */
const refused = (status: number) => new HttpErrorResponse({ status });

it('leaves alone what was typed since a slow save, and then changes the same note', async () => {
  await open();
  notes.openEditor();
  notes.draft()!.edit({ title: 'حد' });
  notes.saveNote();
  notes.saveNote(); // a second tap
  expect(sent()).toEqual([['createNote', { title: 'حد', content: '' }, expect.anything()]]);
  notes.draft()!.edit({ title: 'حد و پیوستگی' });
  await answer('createNote', note('1', 'حد'));
  expect(notes.draft()?.value().title).toBe('حد و پیوستگی');

  notes.saveNote();
  // The answer to the first save made this draft follow note 1, so the second save is an update.
  // Empty tags are left out of the request.
  expect(sent()).toEqual([['updateNote', note('1', 'حد'), { title: 'حد و پیوستگی', content: '' }]]);
  await answer('updateNote', note('1', 'حد و پیوستگی'));
  expect(notes.draft()).toBeNull();
  expect(titles()).toEqual(['حد و پیوستگی']);
});

it('lets a late answer close no other note', async () => {
  await open(note('1', 'فیزیک'));
  notes.openEditor();
  notes.draft()!.edit({ title: 'شیمی' });
  notes.saveNote();
  notes.closeEditor();
  notes.openEditor(notes.list.items()[0]);
  notes.draft()!.edit({ content: 'کار' });
  await answer('createNote', note('2', 'شیمی'));
  expect(notes.draft()?.value().content).toBe('کار');
  // A note the list does not know yet goes to its front, even though its editor was closed before
  // the answer.
  expect(titles()).toEqual(['شیمی', 'فیزیک']);
});

it('offers what was not saved beside what is stored, also after the screen was left', async () => {
  await open(note('1', 'فیزیک'));
  const reopen = async () => {
    notes.closeEditor();
    notes.openEditor(notes.list.items()[0]);
    await settle();
    return notes.draft()!;
  };
  (await reopen()).edit({ content: 'کار' });
  const draft = await reopen();
  expect(draft.value().content).toBe('');
  draft.restore();
  expect(draft.value().content).toBe('کار');
  notes.saveNote();
  // Destroys the services while the save is under way; the text must outlast both that and the
  // failure.
  TestBed.resetTestingModule();
  asked[0]!.reply.error(refused(0));
  expect(localStorage.getItem('ketavo_unsaved_texts')).toContain('کار');
});

it('what is typed during a slow save belongs to the note that came of it', async () => {
  await open();
  notes.openEditor();
  notes.draft()!.edit({ title: 'حد' });
  notes.saveNote();
  notes.draft()!.edit({ title: 'حد و پیوستگی' });
  notes.closeEditor();
  const openNew = async () => {
    notes.openEditor();
    await settle();
    return notes.draft()!.value().title;
  };
  // While the first save is unanswered, its text must not turn up in another new note, or it could
  // be stored twice.
  expect(await openNew()).toBe('');
  await answer('createNote', note('1', 'حد'));
  expect(await openNew()).toBe('');
  notes.openEditor(notes.list.items()[0]);
  await settle();
  notes.draft()!.restore();
  expect(notes.draft()!.value().title).toBe('حد و پیوستگی');
});

// Each change keeps the draft recognisable as the same note: the first keeps the title, the second
// the text, and in the third the new text begins with the old 'تعریف'.
it.each([
  { content: 'تعریف و مثال' },
  { title: 'حد و پیوستگی' },
  { title: 'پیوستگی', content: 'تعریف و مثال' },
])(
  'a new note that got no answer is there when a new one is begun, and stays one when it is written on: %o',
  async change => {
    await open();
    notes.openEditor();
    const first = { title: 'حد', content: 'تعریف' };
    notes.draft()!.edit(first);
    notes.saveNote();
    const [, , key] = sent()[0]!;
    await answer('createNote', refused(0));
    notes.openEditor();
    await settle();
    notes.draft()!.edit(change);
    notes.saveNote();
    // The retry repeats the first content under the same key, although the form has changed by
    // now. The change follows as an update once the note exists.
    expect(sent()).toEqual([['createNote', first, key]]);
    const stored = { ...note('1', 'حد'), content: 'تعریف' };
    await answer('createNote', stored);
    expect(sent()).toEqual([['updateNote', stored, { ...first, ...change }]]);
    await answer('updateNote', refused(0));
    notes.saveNote();
    expect(sent()).toHaveLength(1);
    await answer('updateNote', { ...stored, ...change });
    expect([notes.draft(), titles()]).toEqual([null, [change.title ?? 'حد']]);
  },
);

it('writes a note anew that was deleted elsewhere', async () => {
  await open(note('1', 'فیزیک'));
  notes.openEditor(notes.list.items()[0]);
  notes.draft()!.edit({ content: 'کار' });
  notes.saveNote();
  await answer('updateNote', refused(404));
  expect(TestBed.inject(ErrorBanner).text()).not.toBe('');
  expect(notes.list.items()).toEqual([]);
  notes.openEditor();
  await settle();
  // Nothing was typed after opening, so title and text can only come from the draft that the 404
  // turned into a new note.
  notes.saveNote();
  expect(sent()).toEqual([['createNote', { title: 'فیزیک', content: 'کار' }, expect.anything()]]);
  await answer('createNote', note('2', 'فیزیک'));
  notes.openEditor();
  await settle();
  expect(notes.draft()!.value().title).toBe('');
});

it('searches once for what was typed quickly', async () => {
  await open();
  // Must come after open(), which needs the real clock. The three inputs fall on the same instant,
  // so the single request is due at 300 ms: none at 299, one a millisecond later, with the last
  // text and its trailing space.
  vi.useFakeTimers();
  for (const typed of ['ح', 'حد', 'حد ']) notes.searchNotes(typed);
  vi.advanceTimersByTime(299);
  TestBed.tick();
  expect(sent()).toEqual([]);
  vi.advanceTimersByTime(1);
  TestBed.tick();
  expect(sent()).toEqual([['getNotes', undefined, 'حد ', undefined]]);
});
