/*
 * Drives `loading` and `pagedList` through questions that the tests answer by hand, in whatever
 * order they like. Each question is put into `asked`, and `answer` and `refuse` pick it by its
 * index, which counts from the first question of the test. Questions are sent by an effect, so a
 * test must `settle` after a change before it can look for a new one. What is computed from
 * signals, such as phase and data, can be read at once, and some tests rely on that difference.
 */
import { HttpClient, HttpErrorResponse, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { type Signal, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { AuthSessionService } from '../session/auth-session-service';
import { NetworkHealth } from '../phone/network-health';
import { loading } from './loading';
import { type Page, pagedList } from './paged-list';
import { runningEditsInterceptor } from './running-edits';

/**
 * Stands in for the session's user. Only the id should matter to the lists, so tests also set a
 * new object with the same id.
 */
const user = signal<{ id: string } | null>({ id: 'sara' });

/** The server answers again. */
const back = new Subject<void>();

/** Every question that was sent, to be answered by hand. */
let asked: { question: unknown; place?: unknown; answer: Subject<never> }[];

beforeEach(() => {
  asked = [];
  user.set({ id: 'sara' });
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthSessionService, useValue: { user } },
      { provide: NetworkHealth, useValue: { back } },
      provideHttpClient(withInterceptors([runningEditsInterceptor])),
      provideHttpClientTesting(),
    ],
  });
});

/**
 * The subject is handed out unanswered and kept for the test. Its type is narrowed to `never` so
 * that answers of different types fit into one array.
 */
function ask<T>(question: unknown, place?: unknown) {
  const answer = new Subject<T>();
  asked.push({ question, place, answer: answer as unknown as Subject<never> });
  return answer;
}

/**
 * The first tick runs the effects that ask, the waits let promises and timers finish, and the
 * second tick runs the effects that these have set off.
 */
const settle = async () => {
  TestBed.tick();
  await Promise.resolve();
  await new Promise(resolve => setTimeout(resolve));
  TestBed.tick();
};

/**
 * Also works for a question that was given up: a subject without subscribers lets the answer go
 * nowhere, which is how late answers are played.
 */
async function answer(index: number, data: unknown) {
  asked[index]!.answer.next(data as never);
  asked[index]!.answer.complete();
  await settle();
}

/**
 * Without a code the body is a page of HTML, as a proxy would send it, and not a reply of the API.
 */
async function refuse(index: number, status = 500, errorCode?: string) {
  const error = errorCode ? { success: false, errorCode } : '<h1>Bad gateway</h1>';
  asked[index]!.answer.error(new HttpErrorResponse({ status, error }));
  await settle();
}

async function loadDay(day: Signal<string | undefined>) {
  const list = TestBed.runInInjectionContext(() =>
    loading({ question: day, ask: question => ask<string[]>(question) }),
  );
  await settle();
  // Phase, data, stale and whether there is an error. An empty list joins to '' and missing data
  // stays undefined, so the two can be told apart.
  return { ...list, shown: () => [list.phase(), list.data()?.join(), list.stale(), !!list.error()] };
}

it('shows failures as failures, and keeps old data when a reload fails', async () => {
  const { shown, reload } = await loadDay(signal('monday'));
  expect(shown()).toEqual(['loading', undefined, false, false]);
  await refuse(0);
  expect(shown()).toEqual(['error', undefined, false, true]);

  reload();
  await settle();
  expect(shown()).toEqual(['loading', undefined, false, false]);
  await answer(1, ['maths']);
  expect(shown()).toEqual(['ready', 'maths', false, false]);

  // The kept data still belongs to the same topic, so the phase stays `ready` while the question
  // is asked again. Before the first answer the same reload showed `loading`.
  reload();
  await settle();
  expect(shown()).toEqual(['ready', 'maths', false, false]);
  await refuse(2);
  expect(shown()).toEqual(['ready', 'maths', true, true]);

  reload();
  await settle();
  await answer(3, []);
  expect(shown()).toEqual(['empty', '', false, false]);
});

it('takes the newest question’s answer only, and drops what belonged to another', async () => {
  const day = signal<string | undefined>(undefined);
  const { shown } = await loadDay(day);
  expect(asked).toHaveLength(0);

  day.set('monday');
  await settle();
  day.set('tuesday');
  await settle();
  await answer(0, ['maths']);
  expect(shown()[0]).toBe('loading');
  await answer(1, ['physics']);
  expect(shown()).toEqual(['ready', 'physics', false, false]);
  // Read without settling: data counts only while its topic is the current one, so monday's change
  // hides it before any effect has run.
  day.set('monday');
  expect(shown().slice(0, 2)).toEqual(['loading', undefined]);
});

it('asks again when something was saved before the first answer came', async () => {
  const { shown, change } = await loadDay(signal('monday'));
  // There is no data to edit yet, so the change itself is not applied. It only starts a new round,
  // and the answer to question 0 is then out of date.
  change(subjects => ['physics', ...subjects]);
  await settle();
  await answer(0, ['maths']);
  expect(shown()[0]).toBe('loading');
  await answer(1, ['physics', 'maths']);
  expect(shown()[1]).toBe('physics,maths');
});

it('asks again when something was saved after the list had failed', async () => {
  const { shown, change } = await loadDay(signal('monday'));
  await refuse(0);
  // Nothing is on its way here, but there is also nothing to change. Without asking again the
  // error would stay, although the save went through.
  change(subjects => ['physics', ...subjects]);
  await settle();
  await answer(1, ['physics', 'maths']);
  expect(shown()).toEqual(['ready', 'physics,maths', false, false]);
});

it('asks again when something was changed here while an answer was on its way', async () => {
  const { shown, reload, change } = await loadDay(signal('monday'));
  await answer(0, ['maths', 'physics']);
  reload();
  await settle();
  // Leaves physics and, as question 1 is still open, asks question 2. The answer to question 1
  // still has maths in it and must not bring it back.
  change(subjects => subjects.slice(1));
  await settle();
  await answer(1, ['maths', 'physics']);
  expect(shown()[1]).toBe('physics');
  await answer(2, ['physics', 'art']);
  expect(shown()[1]).toBe('physics,art');
});

it('never shows for a moment what was before a change that is on its way', async () => {
  const { shown, reload, change } = await loadDay(signal('monday'));
  await answer(0, ['maths']);
  reload();
  await settle();
  change(() => ['physics']);
  TestBed.inject(HttpClient).put('/days/monday', ['physics']).subscribe();
  await settle();
  reload();
  await settle();
  // The question has been made but not subscribed to, as `askAfter` holds it until the PUT has
  // ended. Sent earlier, it could be answered with the state before the save.
  expect(asked.filter(({ answer }) => answer.observed)).toEqual([]);
  TestBed.inject(HttpTestingController).expectOne('/days/monday').flush(null);
  await answer(asked.length - 1, ['physics', 'art']);
  expect(shown()[1]).toBe('physics,art');
});

it("keeps what is here when the student's own record changes", async () => {
  const { shown } = await loadDay(signal('monday'));
  await answer(0, ['physics']);
  // A new object with the same id is the same visit, so neither the data nor the question is
  // touched.
  user.set({ id: 'sara' });
  await settle();
  expect(shown()).toEqual(['ready', 'physics', false, false]);
  expect(asked).toHaveLength(1);
});

it('lets nothing survive a sign-out, and asks anew for the next user', async () => {
  const { shown, reload } = await loadDay(signal('monday'));
  await answer(0, ['maths']);
  reload();
  await settle();
  user.set(null);
  expect(shown().slice(0, 2)).toEqual(['loading', undefined]);
  // The effect has not run since the sign-out, so the old question is still subscribed to. Its
  // answer is dropped because it is no longer the newest one.
  await answer(1, ['late']);
  expect([shown()[1], asked.length]).toEqual([undefined, 2]);
  user.set({ id: 'reza' });
  await settle();
  await answer(2, ['art']);
  expect(shown()[1]).toBe('art');
  reload();
  await settle();
  await refuse(3);
  user.set(null);
  expect(shown()).toEqual(['loading', undefined, false, false]);
});

it('takes what a save has answered in place of an answer on its way, also before anything was asked', async () => {
  const list = TestBed.runInInjectionContext(() =>
    loading({ lazy: true, ask: question => ask<string[]>(question) }),
  );
  await settle();
  expect(asked).toHaveLength(0);
  // With `lazy` there is no round yet to which data could belong, so `set` starts one and marks it
  // as answered at once. The effect then finds nothing to ask.
  list.set(['art']);
  await settle();
  expect([asked.length, list.phase(), list.data()]).toEqual([0, 'ready', ['art']]);
  list.reload();
  await settle();
  list.set(['maths']);
  await answer(0, ['art']);
  expect([list.busy(), list.data()]).toEqual([false, ['maths']]);
});

it('adds page after page, tries a lost one again, and begins anew with a reload', async () => {
  const list = TestBed.runInInjectionContext(() =>
    pagedList({
      ask: (question, place: number | undefined) => ask<Page<{ id: string }, number>>(question, place),
    }),
  );
  const ids = () => list.items().map(({ id }) => id);
  const page = (names: string, next: number | null) => ({ items: [...names].map(id => ({ id })), next });
  await settle();
  await answer(0, page('ab', 2));
  list.loadMore();
  list.loadMore();
  // The second `loadMore` finds a page on its way and asks nothing, so there are two questions in
  // all, the later one for place 2.
  expect([asked.length, asked[1]!.place, list.loadingMore()]).toEqual([2, 2, true]);
  await refuse(1);
  expect([list.phase(), !!list.moreError(), list.loadingMore()]).toEqual(['ready', true, false]);

  list.loadMore();
  // The page repeats b, which is already in the list, and it is shown once.
  await answer(2, page('bc', 3));
  expect([ids(), list.hasMore(), list.moreError()]).toEqual([['a', 'b', 'c'], true, '']);

  list.loadMore();
  list.reload();
  await settle();
  // Question 4 is the reload and question 3 the older page. That page comes last and must not be
  // added to the new list.
  await answer(4, page('xa', null));
  await answer(3, page('d', null));
  expect([ids(), list.hasMore(), list.loadingMore()]).toEqual([['x', 'a'], false, false]);
});

it('a list that loads again by itself stays as long as it was', async () => {
  const changes = new Subject<void>();
  const list = TestBed.runInInjectionContext(() =>
    pagedList({
      ask: (question, place: number | undefined) => ask<Page<string, number>>(question, place),
      reloadOn: changes,
    }),
  );
  await settle();
  await answer(0, { items: ['a', 'b'], next: 2 });
  list.loadMore();
  await answer(1, { items: ['c', 'd'], next: 3 });

  changes.next();
  await settle();
  // The old four items stay until the new list is long enough. The first two pages give new, a and
  // b, as a comes twice, and only the third brings c and d.
  await answer(2, { items: ['new', 'a'], next: 2 });
  expect(list.items()).toEqual(['a', 'b', 'c', 'd']);
  await answer(3, { items: ['a', 'b'], next: 3 }); // one more has come meanwhile
  await answer(4, { items: ['c', 'd'], next: 4 });
  expect([list.items(), list.hasMore(), asked.length]).toEqual([['new', 'a', 'b', 'c', 'd'], true, 5]);
});

it.each([
  [0, undefined, 'without an answer', 2],
  [502, undefined, 'by a proxy', 2],
  [503, 'System.Unavailable', 'without the database', 2],
  [401, undefined, 'while the session could not be renewed', 2],
  [503, 'System.Maintenance', 'in maintenance', 1],
  [500, undefined, 'by a fault of the server', 1],
])('a question that failed with %s %s, %s, is asked %i times when the line is back', async (...given) => {
  const [status, errorCode, , times] = given;
  const { shown } = await loadDay(signal('monday'));
  await refuse(0, status, errorCode);
  expect(shown()).toEqual(['error', undefined, false, true]);
  // These lists have no `reloadOn`, so only a failure that the line may have caused is asked
  // again. A fault of the server or a maintenance would just be met once more.
  back.next();
  await settle();
  expect(asked).toHaveLength(times);
  if (times === 1) return;
  await answer(1, ['a']);
  // The failure is gone with the good answer, so a second return of the line asks nothing.
  back.next();
  await settle();
  expect([asked.length, shown()]).toEqual([2, ['ready', 'a', false, false]]);
});
