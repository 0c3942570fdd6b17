import type { CookieSerializeOptions } from '@fastify/cookie';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { SESSION_DAYS } from './sessions';

/**
 * Each session has a cookie of its own name. Replies can overtake each other, and then what an old session
 * sets or clears must not touch a new one.
 */
const PREFIX = 'session-';
const SESSION_COOKIE = /^session-[\da-f-]{36}$/; // any other name could not even be cleared
const options: CookieSerializeOptions = {
  path: '/api/v1/identity',
  httpOnly: true,
  sameSite: 'strict',
};

export function wantsCookie({ headers }: FastifyRequest): boolean {
  return headers['x-auth-mode'] === 'cookie';
}

/** The refresh tokens that a browser sends, the newest session first. */
export function readCookies({ cookies }: FastifyRequest): string[] {
  const ours = Object.entries(cookies).filter(([name]) => SESSION_COOKIE.test(name));
  return ours.map(([name, secret]) => `${name.slice(PREFIX.length)}.${secret}`).reverse();
}

export function keepInCookie(reply: FastifyReply, refreshToken: string) {
  const [id, secret = ''] = refreshToken.split('.');
  reply.setCookie(PREFIX + id, secret, { ...options, secure: 'auto', maxAge: SESSION_DAYS * 86_400 });
}

export function dropCookies(reply: FastifyReply, refreshTokens: string[]) {
  for (const token of refreshTokens) reply.clearCookie(PREFIX + token.split('.')[0], options);
}
