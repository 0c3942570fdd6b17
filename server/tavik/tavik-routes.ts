import type { FastifyReply } from 'fastify';
import { MAX_CHAT_MESSAGE, TavikChatRequest, type TavikEndpoints } from '#contract/tavik';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { perUser } from '../core/per-user';
import { Refusal } from '../core/refusal';
import type { Context } from '../core/subsystem';
import { builtInWriter } from './built-in/writer';
import { collectFacts } from './study-facts';
import { writerFor } from './writer-for';

export function tavikRoutes(api: Api, context: Context) {
  const { sql, coachLaunched, now } = context;
  const serve = endpoints<TavikEndpoints>(api);
  serve('GET /tavik/status', {}, () => ({ launched: coachLaunched }));

  // Holds for all that follows, and for nothing but the coach.
  api.addHook('preHandler', async ({ routeOptions }) => {
    if (coachLaunched || routeOptions.url?.endsWith('/tavik/status')) return;
    throw new Refusal(403, 'Tavik.NotLaunched', 'تاویک هنوز فعال نشده است.');
  });

  serve('GET /tavik/suggestions', {}, async ({ userId }) =>
    builtInWriter.starters(await collectFacts(sql, userId, now())),
  );

  serve(
    'POST /tavik/chat',
    { body: TavikChatRequest, config: { ...perUser(100).config, longRunning: true } },
    async ({ userId, body }, reply) => {
      const message = body.message.trim();
      if (!message) {
        throw new Refusal(400, 'Tavik.MessageRequired', 'پیام خالی است. چیزی بنویس و دوباره بفرست.');
      }
      if (message.length > MAX_CHAT_MESSAGE) {
        throw new Refusal(400, 'Tavik.MessageTooLong', 'پیام خیلی بلند است. کوتاه‌ترش کن و دوباره بفرست.');
      }
      const facts = await collectFacts(sql, userId, now());
      const writer = await writerFor(context, userId);
      const turns = [...body.history, { role: 'user' as const, content: message }];
      return writer.reply(turns, facts, whenGone(reply));
    },
  );
}

/** Aborts when the client no longer waits for the reply. */
export function whenGone({ raw }: FastifyReply): AbortSignal {
  const gone = new AbortController();
  raw.once('close', () => raw.writableFinished || gone.abort());
  return gone.signal;
}
