/*
 * Tests the chat state with subjects in place of the server: each API call pushes a new one onto
 * its list, so histories[0] answers the first load and histories[1] the reload after it. Live
 * events come through quickMessage$ and missed$. Before each test room a is bound and its history
 * is answered with messages 3 and 1, newest first. Timers are faked, and a request made by a
 * loader can be seen only after settle().
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { RoomsApi } from '../rooms-api';
import { StudyRoomClient } from '../study-room-client';
import { QuickMessagesState } from './quick-messages-state';

let chat: QuickMessagesState;
let catalogs: Subject<unknown>[];
let histories: Subject<unknown>[];
let sends: Subject<unknown>[];
const quickMessage$ = new Subject<unknown>();
const missed$ = new Subject<void>();

const hello = { id: 'hello', text: 'سلام' };
/**
 * Has the sender and the preset of what the tests send, so it can stand in for a pending message.
 * The id follows the number, so two copies of message 4 count as one.
 */
const message = (sequence: number) => ({
  ...{ messageId: `m${sequence}`, roomId: 'a', sequence, text: 'سلام' },
  ...{ senderId: 'sara', presetId: 'hello' },
});
const refusal = (errorCode: string) =>
  new HttpErrorResponse({ status: 409, error: { success: false, errorCode } });
/** Lets what is loaded be asked for. */
const settle = () => TestBed.tick();
const confirmed = () => chat.confirmed().map(({ sequence }) => sequence);

beforeEach(() => {
  vi.useFakeTimers();
  [catalogs, histories, sends] = [[], [], []];
  const asked = (list: Subject<unknown>[]) => () => {
    list.push(new Subject());
    return list.at(-1);
  };
  const api = { getPresets: asked(catalogs), getHistory: asked(histories), sendPreset: asked(sends) };
  TestBed.configureTestingModule({
    providers: [
      QuickMessagesState,
      { provide: RoomsApi, useValue: api },
      { provide: StudyRoomClient, useValue: { quickMessage$, missed$ } },
      { provide: AuthSessionService, useValue: { user: () => ({ id: 'sara' }) } },
    ],
  });
  chat = TestBed.inject(QuickMessagesState);
  chat.bind('a');
  settle();
  histories[0]!.next({ items: [message(3), message(1)] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('shows each message once, in the order of the room, whichever copy comes first', () => {
  quickMessage$.next(message(2));
  // Belongs to another room and must not show up, although it comes on the same stream.
  quickMessage$.next({ ...message(9), roomId: 'b' });
  chat.send(hello, 'sara');
  expect(chat.pending()).toMatchObject([{ text: 'سلام', status: 'sending', senderId: 'sara' }]);
  quickMessage$.next(message(4));
  // The live copy was first, so this answer adds no second message 4 and just takes the pending
  // entry away.
  sends[0]!.next(message(4));
  expect([confirmed(), chat.pending(), chat.announcement()]).toEqual([[1, 2, 3, 4], [], 'ارسال شد']);
});

it('catches up with what was missed, and keeps what was said before and since, but leaves no gap', () => {
  missed$.next();
  settle();
  quickMessage$.next(message(5));
  // The answer starts at 2 and message 1 is shown, so nothing is missing between them and 1 stays.
  // Message 5 is newer than the answer and stays too.
  histories[1]!.next({ items: [message(4), message(3), message(2)] });
  expect(confirmed()).toEqual([1, 2, 3, 4, 5]);

  missed$.next();
  settle();
  // The answer starts at 7 but the last one shown is 5. Message 6 is unknown, so all before 7 are
  // dropped.
  histories[2]!.next({ items: [message(8), message(7)] });
  expect(confirmed()).toEqual([7, 8]);
});

it('spaces what is sent, and lifts that for a retry', () => {
  chat.send(hello, 'sara');
  // The cooldown lasts 1200 ms, but the clock ticks every 500 ms. At 1400 it still stands at 1000,
  // so sending is blocked until the tick at 1500.
  vi.advanceTimersByTime(1_400);
  chat.send(hello, 'sara');
  expect([sends.length, chat.onCooldown()]).toEqual([1, true]);
  vi.advanceTimersByTime(100);
  expect(chat.onCooldown()).toBe(false);

  sends[0]!.error(refusal('RoomMessage.RateLimited'));
  expect([chat.cooldownLeft(), chat.pending()[0]?.status]).toEqual([5, 'failed']);
  const { localId } = chat.pending()[0]!;
  // Sends despite the five seconds left, and replaces the failed entry with one that has a new
  // local id.
  chat.retry(localId, 'sara');
  expect([sends.length, chat.pending().length, chat.pending()[0]?.localId === localId]).toEqual([
    2,
    1,
    false,
  ]);
});

// A duplicate is in the room already, so nothing stays unsent. An inactive preset means that the
// catalogue is out of date, so it is loaded a second time.
it.each([
  ['RoomMessage.Duplicate', 0, 1],
  ['RoomMessagePreset.Inactive', 1, 2],
  ['Other', 1, 1],
])('after %s, %d messages stay unsent and the catalogue was asked for %d times', (code, unsent, asked) => {
  chat.send(hello, 'sara');
  sends[0]!.error(refusal(code));
  settle();
  expect([chat.pending().length, catalogs.length, confirmed()]).toEqual([unsent, asked, [1, 3]]);
});

it('shows a message once whose answers were lost, as soon as the room tells of it', () => {
  chat.send(hello, 'sara');
  sends[0]!.error(new HttpErrorResponse({ status: 0 }));
  expect(chat.pending()).toMatchObject([{ status: 'failed' }]);
  // The preset is the same but the sender is not, so the failed entry stays until message 5 comes
  // from sara.
  quickMessage$.next({ ...message(4), senderId: 'omid' });
  expect(chat.pending()).toHaveLength(1);
  quickMessage$.next(message(5));
  expect([confirmed(), chat.pending()]).toEqual([[1, 3, 4, 5], []]);
});

it('does not ask the server while the device is offline', () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  // The cooldown starts before the check for a connection, so tries without one are spaced too.
  chat.send(hello, 'sara');
  expect([sends.length, chat.pending()[0]?.error, chat.onCooldown()]).toEqual([0, chat.copy.offline, true]);
});

it('keeps the chosen category as long as there is one', () => {
  const category = (id: string) => ({ id, messages: [{ id: `in ${id}`, text: '' }] });
  catalogs[0]!.next({ categories: [category('general'), category('STUDY')] });
  expect([chat.activePresets()[0]?.id, chat.categoryLabel('general')]).toEqual(['in general', 'عمومی']);
  chat.selectCategory('STUDY');
  chat.catalog.reload();
  settle();
  // The chosen category is gone from this catalogue. The choice is kept, and the presets of the
  // first category are shown meanwhile.
  catalogs[1]!.next({ categories: [category('general')] });
  expect([chat.activeCategory(), chat.activePresets()[0]?.id]).toEqual(['STUDY', 'in general']);
});

it('takes nothing along into another room', () => {
  chat.send(hello, 'sara');
  chat.bind('b');
  // Answers the request of room a after the change to b, where it must leave no trace.
  sends[0]!.next(message(4));
  expect([confirmed(), chat.pending(), chat.announcement(), chat.onCooldown()]).toEqual([[], [], '', false]);
});
