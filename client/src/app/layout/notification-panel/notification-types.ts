/** How a notification is drawn: the name of a colour and an icon. */
export interface NotificationSign {
  color: 'primary' | 'success' | 'warning' | 'purple';
  icon: string;
}

const signs: Record<string, NotificationSign> = {
  'follow.new': { color: 'purple', icon: 'user-plus' },
  'follow.request': { color: 'purple', icon: 'user-plus' },
  'follow.accepted': { color: 'success', icon: 'check' },
  'level.up': { color: 'warning', icon: 'star' },
  'study.reminder': { color: 'primary', icon: 'clock' },
  'room.daily-open': { color: 'success', icon: 'users' },
  'challenge.invite': { color: 'warning', icon: 'trophy' },
  'challenge.accepted': { color: 'success', icon: 'check' },
  'challenge.declined': { color: 'primary', icon: 'close' },
  'challenge.finished': { color: 'warning', icon: 'star' },
};

export function signOf(type: string): NotificationSign {
  return (Object.hasOwn(signs, type) && signs[type]) || { color: 'primary', icon: 'bell' };
}
