/*
 * Drives the store against a fake social service whose requests stay open until a test answers
 * them. Each call is pushed onto one shared list, and tests take requests off it to reply early,
 * late or with an error. Fake timers stand in for the clock, and everything is built anew before
 * each test.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Challenge, LeaderboardWindow } from '#contract/arena';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { SocialService } from '#app/features/social/social-service';
import { StudyChanges } from '#app/features/study/study-changes';
import { ArenaStore } from './arena-store';

/** Every request waits here for its answer. */
let asked: { name: string; first: unknown; reply: Subject<unknown> }[];
let toasts: string[];
let store: ArenaStore;
let studyChanges: Subject<void>;

/**
 * Takes the latest open request unless one is passed, then emits and completes as an HTTP call
 * does.
 */
const answer = (data: unknown, request = asked.pop()!) => {
  request.reply.next(data);
  request.reply.complete();
};
/**
 * Lists the open requests by method and first argument; an absent argument is dropped.
 */
const names = () => asked.map(({ name, first }) => [name, first].filter(Boolean).join(' '));
const board = (xp: number) =>
  ({ top: [{ rank: 1, totalXp: xp, isMe: true }], around: [], myRank: 1 }) as unknown as LeaderboardWindow;
const xp = () => store.top()[0]?.totalXp;

beforeEach(() => {
  vi.useFakeTimers();
  // Must come before the store is created, because it reads the stored period while its fields are
  // set up.
  localStorage.clear();
  asked = [];
  toasts = [];
  studyChanges = new Subject();
  const social = new Proxy(
    {},
    {
      // Whatever method the store calls gets recorded, so the fake needs no list of the service's
      // methods.
      get: (_, name) => (first: unknown) => {
        const reply = new Subject<unknown>();
        asked.push({ name: String(name), first, reply });
        return reply;
      },
    },
  );
  const notifications = { toast: (title: string) => toasts.push(title) };
  TestBed.configureTestingModule({
    providers: [
      ArenaStore,
      { provide: SocialService, useValue: social },
      { provide: StudyChanges, useValue: { changes: studyChanges } },
      { provide: NotificationCenterService, useValue: notifications },
    ],
  });
  store = TestBed.inject(ArenaStore);
  // Runs the store's effect, which sends the first request, for the week.
  TestBed.tick();
});
afterEach(() => vi.useRealTimers());

it('keeps the old period in sight until the new one comes, and never shows a late answer', () => {
  const week = asked.pop()!;
  expect([week.first, store.users.status()]).toEqual(['week', 'loading']);
  answer(board(10), week);
  expect([xp(), store.users.busy()]).toEqual([10, false]);

  store.setPeriod('month');
  TestBed.tick();
  const month = asked.pop()!;
  store.setPeriod('all');
  TestBed.tick();
  // The month answers after the whole time was asked for, so its 20 points must not appear.
  month.reply.next(board(20));
  expect([xp(), store.users.busy()]).toEqual([10, true]);
  asked.pop()!.reply.error(new Error());
  // Points of the week must not stand under another period, so this failure leaves no data, unlike
  // a failed refresh of the same period.
  expect([xp(), store.users.status()]).toEqual([undefined, 'error']);
  expect(localStorage.getItem('ketavo_leaderboard_period')).toBe('all');
});

it('keeps the own card up to date with what is studied', () => {
  store.loadMine();
  answer({ totalXp: 0 });
  studyChanges.next();
  // The card keeps its old data and stays ready while the new answer is on its way.
  expect(store.mine.status()).toBe('ready');
  answer({ totalXp: 31 });
  expect(store.mine.data()).toEqual({ totalXp: 31 });
});

it('refreshes by itself every 30 s, unseen; only who asks for it hears that it failed', () => {
  answer(board(10));
  store.startAutoRefresh();
  vi.advanceTimersByTime(60_000); // the second time the first answer is not there yet
  // At 30 s a request goes out; at 60 s it is still open, so no second one follows.
  expect([names(), store.users.busy()]).toEqual([['getLeaderboardWindow week'], false]);
  asked.pop()!.reply.error(new Error());
  expect([xp(), toasts]).toEqual([10, []]);
  store.refresh();
  store.refresh();
  // The second call is ignored while the first is pending.
  expect([asked.length, store.users.busy()]).toEqual([1, true]);
  asked.pop()!.reply.error(new Error());
  expect([xp(), toasts]).toEqual([10, ['تازه نشد']]);
});

it('answers an invitation once, and asks how running battles stand', () => {
  answer(board(10));
  store.respond('a', true);
  store.respond('a', false);
  // The contrary second answer is dropped: the id was marked before the server replied.
  expect([names(), store.answered().has('a')]).toEqual([['respondToChallenge a'], true]);
  answer(undefined);
  store.respond('a', true); // the list still has it
  expect([toasts, names()]).toEqual([['نبرد شروع شد'], ['getMyChallenges']]);
  const battles = [
    { id: 'a', status: 'active' },
    { id: 'b', status: 'pending', isMe: false },
  ] as Challenge[];
  answer(battles);
  // Only the active battle has its progress asked for; the pending one, not sent by the viewer,
  // counts as received.
  expect([names(), store.received().length]).toEqual([['getChallengeProgress a'], 1]);
  asked.pop()!.reply.error(new Error());
  expect(store.progress().get('a')).toBeNull();
});
