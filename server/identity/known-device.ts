import type { CookieSerializeOptions } from '@fastify/cookie';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

const YEAR_SECONDS = 365 * 86_400;
const KNOWN_DEVICE_COOKIE = /^known-[\w-]{12}$/;
const options: CookieSerializeOptions = {
  path: '/api/v1/identity',
  httpOnly: true,
  sameSite: 'strict',
};

/**
 * A browser in which a student was signed in keeps a cookie that says so, also after the sign-out. It lets nobody in:
 * it only keeps strangers who try the same number from using up this device's attempts.
 */
export class KnownDevices {
  constructor(private readonly key: string) {}

  /** What tells the device from others, if it is one of this number's. */
  read({ cookies }: FastifyRequest, phone: string): string | undefined {
    const [device = '', proof = ''] = (cookies[this.nameFor(phone)] ?? '').split('.');
    const [given, wanted] = [Buffer.from(proof), Buffer.from(this.sign(`${phone} ${device}`))];
    return given.length === wanted.length && timingSafeEqual(given, wanted) ? device : undefined;
  }

  remember(request: FastifyRequest, reply: FastifyReply, phone: string) {
    if (this.read(request, phone)) return;
    const device = randomBytes(12).toString('base64url');
    const value = `${device}.${this.sign(`${phone} ${device}`)}`;
    reply.setCookie(this.nameFor(phone), value, { ...options, secure: 'auto', maxAge: YEAR_SECONDS });
  }

  forgetAll({ cookies }: FastifyRequest, reply: FastifyReply) {
    for (const name of Object.keys(cookies).filter(name => KNOWN_DEVICE_COOKIE.test(name))) {
      reply.clearCookie(name, options);
    }
  }

  /** Several students may share a device. */
  private nameFor(phone: string): string {
    return `known-${this.sign(phone).slice(0, 12)}`;
  }

  private sign(text: string): string {
    return createHmac('sha256', this.key).update(`device ${text}`).digest('base64url');
  }
}
