import { clockText, toPersianDigits } from '#contract/rules/digits';
import type { RoomMessage } from '#contract/room-chat';
import type { PendingMessage } from '#app/features/rooms/detail/quick-messages-state';
import { dayKey, dayLabel } from '#app/features/rooms/room-display';

export interface DayRow {
  kind: 'day';
  key: string;
  label: string;
}

export interface MessageRow {
  kind: 'msg';
  key: string;
  senderId: string;
  mine: boolean;
  /** The message before it is by the same sender. */
  follow: boolean;
  text: string;
  /** Null once the server has it. */
  pending: PendingMessage | null;
  /** Null where it would only be repeated. */
  name: string | null;
  time: string;
}

export type ChatRow = DayRow | MessageRow;

/** The messages as they are read: by days, with what is still being sent at the end. */
export function chatRows(
  confirmed: RoomMessage[],
  pending: PendingMessage[],
  names: ReadonlyMap<string, string>,
  meId: string,
): ChatRow[] {
  const rows: ChatRow[] = [];
  let day = '';
  let sender: string | null = null;

  const add = (key: string, message: RoomMessage | PendingMessage, waiting: PendingMessage | null) => {
    const { senderId, text, createdAt } = message;
    const messageDay = dayKey(createdAt);
    if (messageDay !== day) {
      day = messageDay;
      sender = null;
      rows.push({ kind: 'day', key: `day-${rows.length}`, label: dayLabel(createdAt) });
    }
    const mine = meId !== '' && senderId === meId;
    const follow = senderId === sender;
    sender = senderId;
    const name = mine || follow ? null : (names.get(senderId) ?? 'کاربر');
    const time = timeOf(createdAt);
    rows.push({ kind: 'msg', key, senderId, mine, follow, text, pending: waiting, name, time });
  };

  for (const message of confirmed) add(message.messageId, message, null);
  for (const message of pending) add(message.localId, message, message);
  return rows;
}

function timeOf(iso: string): string {
  const date = new Date(iso);
  if (Number.isNaN(date.getTime())) return '';
  return toPersianDigits(clockText(date.getHours(), date.getMinutes()));
}
