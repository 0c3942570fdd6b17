/** How a notification is drawn: the name of a colour and an icon. */
export interface NotificationIcon {
  color: 'primary' | 'success' | 'warning' | 'purple';
  name: string;
}

const icons: Record<string, NotificationIcon> = {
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

export function iconOf(type: string): NotificationIcon {
  return (Object.hasOwn(icons, type) && icons[type]) || { color: 'primary', name: 'bell' };
}
