/*
 * Checks which page numbers are offered for a long list and how messages turn into chat rows.
 * Messages are built from a sender and a local time, passed to chatRows as seen by 'sara', and
 * flattened to short strings, so one list shows day labels, names, times and order together.
 * Confirmed and pending messages go in as separate lists.
 */
import { describe, expect, it } from 'vitest';
import type { RoomMessage } from '#contract/room-chat';
import type { PendingMessage } from '#app/features/rooms/detail/quick-messages-state';
import { chatRows } from './chat/chat-rows';
import { pageNumbers } from './members/page-numbers';

it.each([
  [3, 0, '1 2 3'],
  [7, 3, '1 2 3 4 5 6 7'],
  [10, 2, '1 2 3 4 … 10'],
  [10, 3, '1 … 3 4 5 … 10'],
  [10, 5, '1 … 5 6 7 … 10'],
  [10, 7, '1 … 7 8 9 10'],
  [10, 9, '1 … 7 8 9 10'],
])('of %d pages offers on page %d: %s', (count, current, offered) => {
  // pageNumbers counts from zero and gives null for a gap, so current page 3 of 10 is the 4 in '1
  // … 3 4 5 … 10'.
  const pages = pageNumbers(count, current).map(page => (page === null ? '…' : page + 1));
  expect(pages.join(' ')).toBe(offered);
});

describe('the rows of the chat', () => {
  const message = (senderId: string, time: Date) => {
    const createdAt = time.toISOString();
    return { messageId: `${senderId} ${createdAt}`, senderId, text: '', createdAt } as RoomMessage;
  };
  const pending = (senderId: string, time: Date) =>
    ({
      localId: 'local-1',
      senderId,
      text: '',
      createdAt: time.toISOString(),
      status: 'sending',
    }) as PendingMessage;
  const names = new Map([['omid', 'امید']]);
  const shown = (confirmed: RoomMessage[], sending: PendingMessage[] = []) =>
    chatRows(confirmed, sending, names, 'sara').map(row =>
      row.kind === 'day' ? row.label : `${row.mine ? 'mine' : row.name} ${row.time}`,
    );

  it('name a sender once, and again on another day; own messages have no name', () => {
    const rows = shown([
      message('omid', new Date(2020, 2, 20, 23, 58)),
      message('omid', new Date(2020, 2, 20, 23, 59)),
      message('omid', new Date(2020, 2, 21, 7, 5)),
      message('gone', new Date(2020, 2, 21, 7, 6)),
      message('sara', new Date(2020, 2, 21, 7, 7)),
    ]);
    // At 23:59 the same sender goes on within the day, so the name is null. At 07:05 a new day has
    // begun, so the name returns. 'gone' is not in names and gets a general word.
    expect(rows).toEqual([
      '۱ فروردین ۱۳۹۹',
      'امید ۲۳:۵۸',
      'null ۲۳:۵۹',
      '۲ فروردین ۱۳۹۹',
      'امید ۰۷:۰۵',
      'کاربر ۰۷:۰۶',
      'mine ۰۷:۰۷',
    ]);
  });

  it('end with what is being sent, whatever the device’s clock says', () => {
    const rows = shown(
      [message('omid', new Date(2020, 2, 21, 9))],
      [pending('sara', new Date(2020, 2, 20, 8))],
    );
    // The pending message is a day older yet stays last, under a day label of its own.
    expect(rows).toEqual(['۲ فروردین ۱۳۹۹', 'امید ۰۹:۰۰', '۱ فروردین ۱۳۹۹', 'mine ۰۸:۰۰']);
  });
});
