/*
 * Tests how UserSearchStore pages through people, when a list ends, and what survives leaving the
 * page or signing out. The social service is replaced by stubs that log each request and return a
 * Subject, so a test decides when and how a page is answered. The usual order is to start
 * exploring, settle so that the first request goes out, then answer it.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import type { UserSearchRow } from '#contract/social';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { ProfileService } from '#app/core/profile/profile-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { SocialService } from './social-service';
import { UserSearchStore } from './user-search-store';

/**
 * One entry per request, oldest first; the last one is the request that answer() replies to.
 */
let asked: { what: string; answer: Subject<UserSearchRow[]> }[];
let store: UserSearchStore;
/**
 * Lives outside beforeEach, which does not reset it; only the last test sets it.
 */
const notifications = signal<{ id: string; type: string }[]>([]);

/**
 * The first tick runs pending effects, the timeout lets promises resolve, and the second tick runs
 * the effects which that has triggered.
 */
const settle = async () => {
  TestBed.tick();
  await new Promise(resolve => setTimeout(resolve));
  TestBed.tick();
};
const note = (what: string) => {
  const answer = new Subject<UserSearchRow[]>();
  asked.push({ what, answer });
  return answer;
};
/**
 * Needs a request to have gone out already: with nothing in asked, at(-1) is undefined and this
 * throws. Everybody starts with the status 'None'.
 */
async function answer(...ids: (string | number)[]) {
  const last = asked.at(-1)!.answer;
  last.next(ids.map(id => ({ id: String(id), followStatus: 'None' }) as UserSearchRow));
  last.complete();
  await settle();
}
const shown = () => store.explore.items().map(({ id, followStatus }) => `${id} ${followStatus}`);

beforeEach(() => {
  asked = [];
  const social = {
    searchUsers: (query: string, page: number) => note(`${query} ${page}`),
    getExploreUsers: (page: number, _: number, grade: string) => note(`explore ${grade} ${page}`),
  };
  const user = signal({ id: 'sara' });
  TestBed.configureTestingModule({
    providers: [
      { provide: SocialService, useValue: social },
      { provide: NotificationCenterService, useValue: { items: notifications } },
      { provide: ProfileService, useValue: { getPublicProfile: () => of({ followStatus: 'Accepted' }) } },
      { provide: AuthSessionService, useValue: { user } },
    ],
  });
  store = TestBed.inject(UserSearchStore);
});

it('ends a list at an empty page, and asks again for the page that failed', async () => {
  store.exploreStarted.set(true);
  await settle();
  await answer('a', 'b');
  store.explore.loadMore();
  asked.at(-1)!.answer.error(new HttpErrorResponse({ status: 500 }));
  await settle();
  expect([shown(), store.explore.moreError() !== '']).toEqual([['a None', 'b None'], true]);
  store.explore.loadMore();
  // The person b was already listed, so these two rows add only c and make three. The list goes on
  // although the page holds 2 rows where 20 were asked for: a short page does not end it, an empty
  // one does.
  await answer('b', 'c');
  expect([shown().length, store.explore.ended()]).toEqual([3, false]);
  store.explore.loadMore();
  await answer();
  expect([shown().length, store.explore.ended()]).toEqual([3, true]);
  expect(asked.map(({ what }) => what)).toEqual(['explore  1', 'explore  2', 'explore  2', 'explore  3']);
});

it('ends a list that brings nobody new twice in a row', async () => {
  store.exploreStarted.set(true);
  await settle();
  await answer('a', 'b');
  // The first repeated page leaves the list open; only the second in a row ends it.
  for (const isOver of [false, true]) {
    store.explore.loadMore();
    await answer('a', 'b');
    expect([shown().length, store.explore.ended()]).toEqual([2, isOver]);
  }
});

it('takes no more than the page that passes 300 people', async () => {
  store.exploreStarted.set(true);
  await settle();
  // One below the limit of 300, so another page may still be asked for. It is taken whole, which
  // gives 301, and the third loadMore() sends nothing: two requests in all.
  await answer(...Array.from({ length: 299 }, (_, i) => i));
  store.explore.loadMore();
  await answer(300, 301);
  store.explore.loadMore();
  expect([asked.length, store.explore.capped(), shown().length]).toEqual([2, true, 301]);
});

it('keeps both lists for the way back, with whom the student follows since, until the session ends', async () => {
  store.exploreStarted.set(true);
  await settle();
  await answer('a', 'b');
  // Nobody has left yet, so leftAt is 0 and the list does not count as fresh, though it has
  // people.
  expect(store.hasFresh()).toBe(false);
  store.leave();
  store.patchFollow('b', 'Pending');
  expect([store.hasFresh(), shown()]).toEqual([true, ['a None', 'b Pending']]);

  // The store asks for the profiles of people marked 'Pending' only. The stub answers 'Accepted'
  // for anyone, so a staying 'None' shows that a was not asked about.
  notifications.set([{ id: '1', type: 'follow.accepted' }]);
  await settle();
  expect(shown()).toEqual(['a None', 'b Accepted']);

  store.grade.set('دهم');
  // Nothing is awaited before the next check, so clear() has to have run by the time run()
  // returns.
  void TestBed.inject(SignOutHooks).run();
  expect([store.hasFresh(), shown(), store.hasFilters()]).toEqual([false, [], false]);
});
