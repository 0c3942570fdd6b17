/*
 * Maps the type of a notification to the colour and icon it is drawn with, and falls back to a
 * blue-agnostic plain bell for types it doesn't know.
 */
import type { NotificationType } from '#contract/notifications';

/** How a notification is drawn: the name of a colour and an icon. */
export interface NotificationIcon {
  color: 'primary' | 'success' | 'warning' | 'purple';
  name: string;
}

const bell: NotificationIcon = { color: 'primary', name: 'bell' };
/**
 * The Record type demands an entry for each type of the contract, so a new one fails to compile
 * until it is given an icon.
 */
const icons: Record<NotificationType, NotificationIcon> = {
  'calendar.reminder': bell,
  'leaderboard.rank': bell,
  'follow.new': { color: 'purple', name: 'user-plus' },
  'follow.request': { color: 'purple', name: 'user-plus' },
  'follow.accepted': { color: 'success', name: 'check' },
  'level.up': { color: 'warning', name: 'star' },
  'study.reminder': { color: 'primary', name: 'clock' },
  'room.daily-open': { color: 'success', name: 'users' },
  'challenge.invite': { color: 'warning', name: 'trophy' },
  'challenge.accepted': { color: 'success', name: 'check' },
  'challenge.declined': { color: 'primary', name: 'close' },
  'challenge.finished': { color: 'warning', name: 'star' },
};

/**
 * Takes any string, since a server may send a type this client doesn't know yet. The own-property
 * check keeps names such as 'toString' from finding something on the prototype.
 */
export const iconOf = (type: string): NotificationIcon =>
  Object.hasOwn(icons, type) ? icons[type as NotificationType] : bell;
