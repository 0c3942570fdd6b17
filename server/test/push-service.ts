/*
 * Plays a push service on a local port and the browser behind it. Each request body is stored
 * still encrypted and answered with a status that the test may choose. The subscription carries
 * the public key and auth secret that a sender needs, while the private key stays here for read to
 * decrypt what came.
 */
import { createDecipheriv, createECDH, hkdfSync, randomBytes } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { PushSubscriptionRequest } from '#contract/push';

interface ReceivedPush {
  title: string;
  body: string;
  data: { url: string };
}

/** A browser's push service, with the keys of one subscription. */
export async function startPushService() {
  const keys = createECDH('prime256v1');
  const publicKey = keys.generateKeys();
  const auth = randomBytes(16);
  const received: Buffer[] = [];
  // Statuses for the next requests, used up from the front: after pushing 410 and 500, two
  // requests get those and later ones 201 again.
  const answers: number[] = [];
  const service = createServer((request, response) => {
    const parts: Buffer[] = [];
    request.on('data', (part: Buffer) => parts.push(part));
    request.on('end', () => {
      received.push(Buffer.concat(parts));
      response.writeHead(answers.shift() ?? 201).end();
    });
  });
  await new Promise<void>(done => service.listen(0, '127.0.0.1', done));
  const { port } = service.address() as AddressInfo;
  const subscription: PushSubscriptionRequest = {
    transport: 'webpush',
    token: `http://127.0.0.1:${port}/device`,
    p256dh: publicKey.toString('base64url'),
    auth: auth.toString('base64url'),
    platform: 'web',
    deviceLabel: 'کروم روی لینوکس',
    appVersion: '1.0.0',
  };
  /** RFC 8291. */
  const decrypt = (message: Buffer) => {
    const salt = message.subarray(0, 16);
    // Byte 20 holds the length of the sender's key, which starts at 21. With a key of 65 bytes,
    // the sealed part begins at 86.
    const sender = message.subarray(21, 21 + message[20]!);
    const sealed = message.subarray(21 + message[20]!);
    // Both sides must join the keys in this order, receiver first. Any other order derives a
    // different secret, and final() throws.
    const info = Buffer.concat([Buffer.from('WebPush: info\0'), publicKey, sender]);
    const secret = Buffer.from(hkdfSync('sha256', keys.computeSecret(sender), auth, info, 32));
    const derive = (name: string, length: number) =>
      Buffer.from(hkdfSync('sha256', secret, salt, `Content-Encoding: ${name}\0`, length));
    const cipher = createDecipheriv('aes-128-gcm', derive('aes128gcm', 16), derive('nonce', 12));
    // The last 16 bytes are the tag, not text. It must be set before final(), which checks it.
    cipher.setAuthTag(sealed.subarray(-16));
    const text = Buffer.concat([cipher.update(sealed.subarray(0, -16)), cipher.final()]).toString();
    // A delimiter, and perhaps padding, follows the JSON, so all after the last brace is cut off.
    return JSON.parse(text.slice(0, text.lastIndexOf('}') + 1)) as { notification: ReceivedPush };
  };
  return {
    subscription,
    received,
    answers,
    read: () => received.map(decrypt),
    close: () => void service.close(),
  };
}
