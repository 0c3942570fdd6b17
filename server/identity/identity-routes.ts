import type { FastifyReply, FastifyRequest } from 'fastify';
import { Credentials, Registration, type SessionPayload } from '#contract/identity';
import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import { createToken } from '../core/tokens';
import { closeSession, openSession, renewSession, SESSION_DAYS } from './sessions';
import { checkPassword, findUser, register } from './users';

const TOKEN_SECONDS = 20 * 60;
const open = { open: true };
const guarded = {
  open: true,
  rateLimit: {
    max: 10,
    timeWindow: 60_000,
    hook: 'preHandler',
    keyGenerator: ({ body }: FastifyRequest) => (body as Credentials).phone, // a whole school may share an address
  },
} as const;
const cookie = { path: '/api/v1/identity', httpOnly: true, sameSite: 'strict', secure: 'auto' } as const;

export function identityRoutes(api: Api, { sql, tokenSecret }: Context) {
  async function start(reply: FastifyReply, userId: string, refreshToken: string): Promise<SessionPayload> {
    const user = await findUser(sql, userId);
    reply.setCookie('refresh', refreshToken, { ...cookie, maxAge: SESSION_DAYS * 86_400 });
    return { accessToken: createToken(userId, tokenSecret, TOKEN_SECONDS), user };
  }

  api.get('/identity/me', ({ userId }) => findUser(sql, userId));

  api.post('/identity/register', { config: guarded, schema: { body: Registration } }, ({ body }) =>
    register(sql, body),
  );

  api.post('/identity/login', { config: guarded, schema: { body: Credentials } }, async ({ body }, reply) => {
    const userId = await checkPassword(sql, body);
    return start(reply, userId, await openSession(sql, userId));
  });

  api.post('/identity/refresh', { config: open }, async ({ cookies }, reply) => {
    const { userId, refreshToken } = await renewSession(sql, cookies['refresh'] ?? '');
    return start(reply, userId, refreshToken);
  });

  api.post('/identity/logout', { config: open }, async ({ cookies }, reply) => {
    await closeSession(sql, cookies['refresh'] ?? '');
    reply.clearCookie('refresh', cookie);
  });
}
