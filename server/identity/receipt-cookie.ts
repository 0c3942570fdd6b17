import type { CookieSerializeOptions } from '@fastify/cookie';
import type { FastifyReply, FastifyRequest } from 'fastify';
import * as z from 'zod';

const NAME = 'registration';
const options: CookieSerializeOptions = {
  path: '/api/v1/identity',
  httpOnly: true,
  sameSite: 'strict',
};

/** Browsers keep the receipt of a registration as a cookie, until the number is verified. */
export function keepReceipt(reply: FastifyReply, receipt: string) {
  reply.setCookie(NAME, receipt, { ...options, secure: 'auto', maxAge: 86_400 });
}

export function readReceipt({ cookies }: FastifyRequest): string | null {
  return z.uuid().safeParse(cookies[NAME]).data ?? null;
}

export function dropReceipt(request: FastifyRequest, reply: FastifyReply) {
  if (request.cookies[NAME]) reply.clearCookie(NAME, options);
}
