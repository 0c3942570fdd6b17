import * as z from 'zod';

const text = (most: number) => z.string().trim().min(1).max(most);

/** Where a device gets its messages: at a push service of its browser, or by a phone maker's. */
const PushTransport = z.enum(['webpush', 'fcm']);
export type PushTransport = z.infer<typeof PushTransport>;
const PushToken = z.object({ transport: PushTransport, token: text(2000) });

export const PushSubscriptionRequest = PushToken.extend({
  /** The two keys with which a browser's messages are encrypted, in base64url. */
  p256dh: text(200).optional(),
  auth: text(100).optional(),
  platform: z.enum(['web', 'android', 'ios']),
  deviceLabel: text(100),
  userAgent: z.string().max(1000).optional(),
  appVersion: z.string().max(50),
}).refine(
  ({ transport, p256dh, auth }) => transport === 'fcm' || (p256dh && auth),
  'کلیدهای این دستگاه نیامده است.',
);
export type PushSubscriptionRequest = z.infer<typeof PushSubscriptionRequest>;

export const PushRemovalRequest = PushToken;
export type PushRemovalRequest = z.infer<typeof PushRemovalRequest>;

export interface PushServer {
  enabled: boolean;
  publicKey: string;
  /** By which of these the server sends. The other devices see their notifications inside the app only. */
  transports: PushTransport[];
}

export interface PushEndpoints {
  'GET /notifications/push/vapid-key': { reply: PushServer };
  'POST /notifications/push/subscribe': { body: PushSubscriptionRequest; reply: void };
  /** Who knows the device's token may end its messages, also after signing out. */
  'DELETE /notifications/push/subscribe': { body: PushRemovalRequest; reply: void };
}
