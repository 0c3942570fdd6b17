import compress from '@fastify/compress';
import cookie from '@fastify/cookie';
import rateLimit from '@fastify/rate-limit';
import Fastify, {
  type FastifyBaseLogger,
  type FastifyInstance,
  type FastifyTypeProvider,
  type onRequestAsyncHookHandler,
  type RawServerDefault,
} from 'fastify';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { isIP } from 'node:net';
import { constants } from 'node:zlib';
import type * as z from 'zod';
import type { ResponseEnvelope } from '#contract/reply';
import { check } from './check';
import { Refusal } from './refusal';
import type { AccessTokens } from './tokens';

declare module 'fastify' {
  interface FastifyRequest {
    /** Empty on an open route for people who are not signed in. */
    userId: string;
  }
  interface FastifyContextConfig {
    /** Also for people who are not signed in. */
    open?: boolean;
  }
}

interface Zod extends FastifyTypeProvider {
  validator: this['schema'] extends z.ZodType ? z.output<this['schema']> : unknown;
}
export type Api = FastifyInstance<RawServerDefault, IncomingMessage, ServerResponse, FastifyBaseLogger, Zod>;

/**
 * A server whose routes under /api get a signed-in user and checked input, and return plain data or throw
 * a Refusal. The hooks below put either into the form of an envelope. Every request passes the gates first.
 */
export async function createApi(
  tokens: AccessTokens,
  trustedProxies: string[] = [],
  gates: onRequestAsyncHookHandler[] = [],
): Promise<Api> {
  const api = Fastify({ trustProxy: trustedProxies, forceCloseConnections: true }).withTypeProvider<Zod>();
  await api.register(cookie);
  await api.register(compress, {
    encodings: ['br', 'gzip'],
    brotliOptions: { params: { [constants.BROTLI_PARAM_QUALITY]: 4 } }, // more would take longer than it saves
    globalDecompression: false,
  });
  await api.register(rateLimit, { global: false });
  api.setValidatorCompiler<z.ZodType>(({ schema }) => input => ({ value: check(schema, input) }));

  for (const gate of gates) api.addHook('onRequest', gate);
  api.decorateRequest('userId', '');
  api.addHook('onRequest', async request => {
    // A proxy that passes on whatever the client says of itself would also let it dodge every limit.
    if (!isIP(request.ip)) throw new Refusal(400, 'System.BadRequest', BAD_REQUEST);
    const { url, config } = request.routeOptions;
    if (!url?.startsWith('/api/')) return;
    const holder = tokens.read(request.headers.authorization);
    if (!holder && !config.open) throw new Refusal(401, 'Identity.Unauthorized', 'لطفاً دوباره وارد شوید.');
    request.userId = holder?.userId ?? '';
  });

  api.addHook('onRoute', route => {
    const { handler, url } = route;
    if (!url.startsWith('/api/')) return;
    route.handler = async function (request, reply) {
      const data: unknown = await handler.call(this, request, reply);
      // A picture goes without an envelope, and so does what has been sent already.
      return data === reply || data instanceof Uint8Array ? data : success(data);
    };
  });

  api.setErrorHandler((error, request, reply) => {
    const refusal = error instanceof Refusal ? error : translate(error as Failure);
    if (refusal.status === 500) console.error(request.method, request.url, error);
    if (refusal.retryAfter) void reply.header('retry-after', Math.ceil(refusal.retryAfter));
    return reply.code(refusal.status).send(failure(refusal));
  });
  return api;
}

function success(data: unknown = null): ResponseEnvelope<unknown> {
  return { success: true, data, message: null, errorCode: null, errors: null };
}

function failure({ code, message, errors }: Refusal): ResponseEnvelope<never> {
  return { success: false, data: null, message, errorCode: code, errors };
}

interface Failure {
  statusCode?: number;
  code?: string;
}

const BAD_REQUEST = 'درخواست پذیرفته نشد.';

/** How Postgres names values that it can't hold: a year zero, the null character, or a key of kilobytes. */
const IMPOSSIBLE_VALUE = /^(22|54)\w{3}$/;

function translate({ code = '', statusCode = IMPOSSIBLE_VALUE.test(code) ? 400 : 500 }: Failure): Refusal {
  if (statusCode >= 500) return new Refusal(500, 'System.Unexpected', 'خطایی رخ داد. دوباره تلاش کنید.');
  if (statusCode === 413) return new Refusal(413, 'System.TooLarge', 'حجم اطلاعات زیاد است.');
  if (statusCode !== 429) return new Refusal(statusCode, 'System.BadRequest', BAD_REQUEST);
  return new Refusal(429, 'System.TooManyRequests', 'کمی صبر کنید و دوباره تلاش کنید.');
}
