import type { HubRules } from '../core/hub-connection';

/** Each user's connections form a group named after the user. */
export const notificationHub = (): HubRules => ({
  connected: connection => connection.join(connection.userId),
});
