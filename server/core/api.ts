import compress from '@fastify/compress';
import helmet, { type FastifyHelmetOptions } from '@fastify/helmet';
import rateLimit from '@fastify/rate-limit';
import Fastify, {
  LogController,
  type FastifyBaseLogger,
  type FastifyInstance,
  type FastifyReply,
  type FastifyRequest,
  type FastifyTypeProvider,
  type onRequestAsyncHookHandler,
  type RawServerDefault,
} from 'fastify';
import { randomUUID } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerOptions, type ServerResponse } from 'node:http';
import { isIP, type Socket } from 'node:net';
import { setImmediate as nextLoop, setTimeout as sleep } from 'node:timers/promises';
import { constants } from 'node:zlib';
import * as z from 'zod';
import type { ResponseEnvelope } from '#contract/reply';
import { answerOnce, forgetAnswer, inTransaction } from './answer-once';
import { check } from './check';
import type { Query, Sql } from './database';
import { isExcessive } from './json-size';
import { createLog, type LogFormat } from './log';
import { networkOf } from './network-of';
import { oneByOne } from './one-by-one';
import { Refusal, tooManyRequests } from './refusal';
import { type Place, RequestLine } from './request-line';
import { FairSlots, SlotsOfEach } from './slots';
import type { AccessTokens } from './tokens';
import type { UserLimits } from './user-limits';

declare module 'fastify' {
  interface FastifyRequest {
    /** Empty on an open route for people who are not signed in. */
    userId: string;
    /** The session whose token came along, or empty. */
    sessionId: string;
    /** The id for the thing that a POST makes: its key, unless the answer is kept for whoever sends the same again. */
    newId: string;
    /** Null until it has one. */
    place: Place | null;
  }
  interface FastifyInstance {
    limits: UserLimits;
    inTransaction: <T>(act: (tx: Query) => Promise<T>) => Promise<T>;
  }
  interface FastifyContextConfig {
    /** Also for people who are not signed in. */
    open?: boolean;
    /** For what takes long, such as a model's answer: nothing else of the same user or network waits behind it. */
    line?: RequestLine;
    /** Can be asked however much else the user has asked: it has a limit of its own, as high as that for all others. */
    countedApart?: boolean;
    /** A repeat is answered as the first time, and does nothing. */
    once?: true | 'long';
  }
}

interface Zod extends FastifyTypeProvider {
  validator: this['schema'] extends z.ZodType ? z.output<this['schema']> : unknown;
}
export type Api = FastifyInstance<RawServerDefault, IncomingMessage, ServerResponse, FastifyBaseLogger, Zod>;

interface Parts {
  sql: Sql;
  tokens: AccessTokens;
  limits: UserLimits;
  /** Whose word about a client's address and protocol counts. */
  trustedProxies?: string[];
  gates?: onRequestAsyncHookHandler[];
  logFormat?: LogFormat;
  headers?: FastifyHelmetOptions;
}

/**
 * Replies to the app are no pages, and may load nothing if somebody opens one as such. What a page obeys takes a
 * tenth of a request's time to put together.
 */
const DATA_HEADERS = {
  'content-security-policy': "default-src 'none';frame-ancestors 'none'",
  'cross-origin-resource-policy': 'same-origin',
  'x-content-type-options': 'nosniff',
};

/** For a picture on a slow line to arrive, and for the answer to leave. In milliseconds. */
const REQUEST_TIMEOUT = 120_000;
const STOP_TIMEOUT_MS = 5_000;
/** Before whoever asked too often hears so. */
const REFUSAL_PAUSE = 1_000;
/** In milliseconds. An answer that is read more slowly is cut off, as it stays in memory until then. */
const ANSWER_TIMEOUT = 60_000;
/** In letters. Everybody waits while a longer one is written. */
const LONG_ANSWER = 100_000;
/** In milliseconds: a hundred times as long as it takes to write a letter, since several may ask for long answers. */
const REST_PER_LETTER = 1 / 200;
/** Requests of a user. Three busy tabs that start at once have half as many. */
const MAX_OPEN = 200;
/** How many requests run at a time for people who are not signed in: a school may share an address. */
const MAX_PER_NETWORK = 8;
const MAX_OPEN_PER_NETWORK = 1000;
/** In milliseconds, after each of them. So a network gets some 500 answers a second, and others have the process too. */
const REST_PER_NETWORK = 15;
/** In bytes. A route that takes longer texts sets a `bodyLimit` of its own. */
const BODY_LIMIT = 32 * 1024;
/**
 * In bytes. What is too large is read to its end up to this size: whoever is cut off never hears why, and a proxy would
 * take the server for dead.
 */
const DROPPED_BODY = 32 * 1024 * 1024;

/**
 * A server whose routes under /api get a signed-in user and checked input, and return plain data or throw
 * a Refusal. The hooks below put either into the form of an envelope. Every request passes the gates first.
 */
export async function createApi({
  sql,
  tokens,
  limits,
  trustedProxies = [],
  gates = [],
  logFormat = 'text',
  headers = {},
}: Parts): Promise<Api> {
  const api = Fastify({
    serverFactory: (handle, timeouts: ServerOptions) => createServer(timeouts, oneByOne(handle)),
    trustProxy: trustedProxies,
    bodyLimit: BODY_LIMIT,
    requestTimeout: REQUEST_TIMEOUT,
    handlerTimeout: REQUEST_TIMEOUT,
    forceCloseConnections: 'idle',
    return503OnClosing: false, // whoever asks while the server ends still gets an answer
    logger: createLog(logFormat),
    // One line of our own, below, takes the place of two.
    logController: new LogController({ disableRequestLogging: true }),
  }).withTypeProvider<Zod>();
  endWithin(api, STOP_TIMEOUT_MS);
  readJson(api, limits);
  await api.register(helmet, { ...headers, global: false });
  api.addHook('onRequest', async (request, reply) => {
    if (isAboutData(request)) void reply.headers(DATA_HEADERS);
    else reply.helmet();
  });
  api.addHook('onSend', async (request, reply, answer) => leaveWithAnswer(request, reply, answer));
  await api.register(compress, {
    encodings: ['br', 'gzip'],
    brotliOptions: { params: { [constants.BROTLI_PARAM_QUALITY]: 4 } }, // more would take longer than it saves
    globalDecompression: false,
  });
  await api.register(rateLimit, { global: false });
  api.setValidatorCompiler<z.ZodType>(({ schema }) => input => ({ value: check(schema, input) }));

  // The route, and not the address: that may hold phone numbers, codes and tokens.
  api.addHook('onResponse', async ({ log, method, routeOptions, userId }, { statusCode, elapsedTime }) => {
    const ms = Math.round(elapsedTime);
    log.info(
      { method, route: routeOptions.url, status: statusCode, ms, ...(userId && { userId }) },
      'request',
    );
  });
  for (const gate of gates) api.addHook('onRequest', gate);
  api.decorate('limits', limits);
  api.decorate('inTransaction', act => inTransaction(sql, act));
  api.decorateRequest('userId', '');
  api.decorateRequest('sessionId', '');
  api.decorateRequest('newId', '');
  api.decorateRequest('place', null);
  const users = new RequestLine(limits, MAX_OPEN);
  const visitors = new RequestLine(new SlotsOfEach(MAX_PER_NETWORK), MAX_OPEN_PER_NETWORK, REST_PER_NETWORK);
  const files = new FairSlots(1);
  api.addHook('onRequest', async (request, reply) => {
    // A proxy that passes on whatever the client says of itself would also let it dodge every limit.
    if (!isIP(request.ip)) throw new Refusal(400, 'System.BadRequest', BAD_REQUEST);
    // Browsers and proxies say how long a body is. In pieces of a single byte it would keep the server busy.
    if (request.headers['transfer-encoding']) {
      void reply.header('connection', 'close');
      throw new Refusal(411, 'System.BadRequest', BAD_REQUEST);
    }
    const { url, config } = request.routeOptions;
    if (!url?.startsWith('/api/')) {
      // In each turn of the event loop one file or page is sent, and the networks that wait take turns. However many
      // somebody asks for, others hardly wait, also with new connections, of which Node takes one in each turn.
      return new Promise(begin => {
        void files.run(networkOf(request.ip), () => {
          begin();
          return nextLoop();
        });
      });
    }
    const holder = tokens.read(request.headers.authorization);
    if (!holder && !config.open) {
      request.place = visitors.join(networkOf(request.ip));
      await request.place.turn();
      throw new Refusal(401, 'Identity.Unauthorized', 'لطفاً دوباره وارد شوید.');
    }
    request.userId = holder?.userId ?? '';
    request.sessionId = holder?.sessionId ?? '';
    if (request.method === 'POST') request.newId = (!config.once && keyOf(request)) || randomUUID();
    if (!holder) return;
    limits.count(config.countedApart ? `${holder.userId} ${url}` : holder.userId);
    request.place = (config.line ?? users).join(holder.userId);
  });
  api.addHook('preValidation', async request => {
    // Visitors only count from here on: one who never ends a request would keep others of the network out.
    if (!isAboutData(request)) return;
    request.place ??= (request.routeOptions.config.line ?? visitors).join(networkOf(request.ip));
    await request.place.turn();
  });

  // Replies are about whoever asked, and no proxy or browser keeps them for the next one.
  api.addHook('onSend', async (request, reply) => {
    const isKept = reply.hasHeader('cache-control') || !isAboutData(request);
    if (!isKept) void reply.header('cache-control', 'no-store');
  });

  api.addHook('onRoute', route => {
    const { handler, url } = route;
    if (!url.startsWith('/api/')) return;
    route.handler = async function (request, reply) {
      const { userId, newId, url, body, method } = request;
      const run = (): unknown => handler.call(this, request, reply);
      const { once } = request.routeOptions.config;
      const asked = { userId, newId, key: keyOf(request) ?? newId, input: `${url} ${JSON.stringify(body)}` };
      const data: unknown = await (once ? answerOnce(sql, asked, run, once === 'long') : run());
      const { id } = request.params as { id?: string };
      if (method === 'DELETE' && id) await forgetAnswer(sql, { userId, id });
      if (reply.sent) return;
      return data instanceof Uint8Array ? data : success(data); // a picture goes without an envelope
    };
  });

  api.setErrorHandler(async (error, request, reply) => {
    const refusal = error instanceof Refusal ? error : translate(error as Failure);
    const hasClientLeft = (error as Failure).code === 'ERR_STREAM_PREMATURE_CLOSE';
    if (refusal !== error && refusal.status >= 500 && !hasClientLeft) {
      const { log, method, routeOptions } = request;
      log.error({ method, route: routeOptions.url, err: error }, 'A request failed.');
    }
    // A program that tries on and on would otherwise keep the server busy with refusals alone.
    if (refusal.status === 429) {
      request.place?.leave();
      await sleep(REFUSAL_PAUSE);
    }
    if (Number(request.headers['content-length']) <= DROPPED_BODY) void reply.removeHeader('connection');
    if (refusal.retryAfter) void reply.header('retry-after', Math.ceil(refusal.retryAfter));
    return reply.code(refusal.status).send(failure(refusal));
  });
  return api;
}

/**
 * A request keeps its place until the last byte of its answer is on its way, or its client has gone. For a very long
 * answer everybody had to wait, and whoever asked for it now waits for a while too.
 */
function leaveWithAnswer(request: FastifyRequest, { raw }: FastifyReply, answer: unknown) {
  const { place } = request;
  if (!place) return;
  const excess = typeof answer === 'string' ? answer.length - LONG_ANSWER : 0;
  const leave = () =>
    excess <= 0 ? place.leave() : void setTimeout(place.leave, excess * REST_PER_LETTER).unref();
  if (raw.closed) return leave();
  const timer = setTimeout(() => raw.destroy(), ANSWER_TIMEOUT).unref();
  raw.once('close', () => {
    clearTimeout(timer);
    leave();
  });
}

/** Or else about a page or a file. */
const isAboutData = ({ url }: FastifyRequest) => url.startsWith('/api/');

function readJson(api: Api, limits: UserLimits) {
  const parse = api.getDefaultJsonParser('error', 'error');
  api.removeContentTypeParser('application/json');
  api.addContentTypeParser<string>('application/json', { parseAs: 'string' }, (request, body, done) => {
    try {
      if (isExcessive(body)) throw new Refusal(413, 'System.TooLarge', TOO_LARGE);
      if (request.userId) limits.countText(request.userId, Buffer.byteLength(body));
    } catch (refusal) {
      return done(refusal as Refusal);
    }
    void parse(request, body, done);
  });
}

/** What the client calls a thing that it wants to be made, until it knows that it is there. */
function keyOf({ headers }: FastifyRequest): string | undefined {
  return z.uuid().safeParse(headers['idempotency-key']).data;
}

/** Running requests may end; then whatever connection is still open goes, also one that left HTTP half-way. */
function endWithin(api: Api, milliseconds: number) {
  const sockets = new Set<Socket>();
  api.server.on('connection', socket => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
  });
  let isEnding = false;
  api.addHook('onSend', async (_request, reply) => {
    if (isEnding) void reply.header('connection', 'close');
  });
  api.addHook('preClose', async () => {
    isEnding = true;
    setTimeout(() => {
      for (const socket of sockets) socket.destroy();
    }, milliseconds).unref();
  });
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
  syscall?: string;
}

const BAD_REQUEST = 'درخواست پذیرفته نشد.';
const TOO_LARGE = 'حجم اطلاعات زیاد است.';

/** How Postgres names values that it can't hold: a year zero, the null character, or a key of kilobytes. */
const IMPOSSIBLE_VALUE = /^(22|54)\w{3}$/;
/** The database is away, or so busy that a statement, a lock or a free connection took too long. */
const UNAVAILABLE = /^(08\w{3}|53\w{3}|57\w{3}|55P03|ECONNRESET|EPIPE|\w+_TIMEOUT|CONNECTION_\w+)$/;

function statusOf({ code = '', statusCode, syscall }: Failure): number {
  if (statusCode) return statusCode;
  if (IMPOSSIBLE_VALUE.test(code)) return 400;
  return UNAVAILABLE.test(code) || syscall === 'connect' ? 503 : 500;
}

function translate(failure: Failure): Refusal {
  const statusCode = statusOf(failure);
  if (statusCode === 503) {
    return new Refusal(503, 'System.Unavailable', 'کتاوو الان در دسترس نیست. کمی بعد دوباره امتحان کنید.');
  }
  if (statusCode >= 500) return new Refusal(500, 'System.Unexpected', 'خطایی رخ داد. دوباره تلاش کنید.');
  if (statusCode === 413) return new Refusal(413, 'System.TooLarge', TOO_LARGE);
  if (statusCode !== 429) return new Refusal(statusCode, 'System.BadRequest', BAD_REQUEST);
  return tooManyRequests();
}
