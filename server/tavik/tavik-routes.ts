/*
 * Registers the coach's HTTP endpoints behind a launch check that lets just the status through
 * beforehand. A chat message is examined first by the rate limit's allow list, which stores the
 * need it finds; the handler then fetches that need by the same body object. An exam is written
 * from the student's facts and cards, and is stored only after the writing has succeeded.
 */
import type * as z from 'zod';
import type { FastifyRequest } from 'fastify';
import {
  TavikAddress,
  TavikAttemptRequest,
  TavikChatRequest,
  type TavikEndpoints,
  TavikExamQuery,
  TavikExamRequest,
} from '#contract/tavik';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { perUser } from '../core/per-user';
import { Refusal } from '../core/refusal';
import { SlotsWithRest } from '../core/slots';
import type { Context } from '../subsystem';
import { listDecks, listQuizCards } from '../knowledge/decks';
import { builtInWriter } from './built-in/writer';
import { answerChat, type Need, needOf } from './chat';
import { addAttempt, addExam, findAskedBefore, findExam, listExams } from './exams';
import { chatting, writing } from './lines';
import { oneAtATime } from './one-at-a-time';
import { reportRoutes } from './report-routes';
import { collectFacts, collectStarterFacts } from './study-facts';
import { abortWhenGone } from './abort-when-gone';
import { writerFor } from './writer-for';

const params = TavikAddress;
/** A long message takes some milliseconds, in which nobody else is served. */
const reading = new SlotsWithRest();

type ChatRequest = z.output<typeof TavikChatRequest>;
/**
 * The new message has to be last, after the history; both the need and the answer are worked out
 * from this order.
 */
const turnsOf = ({ message, history }: ChatRequest) => [
  ...history,
  { role: 'user' as const, content: message.trim() },
];

export function tavikRoutes(api: Api, context: Context) {
  const { sql, coachLaunched, now } = context;
  const serve = endpoints<TavikEndpoints>(api);
  serve('GET /tavik/status', {}, () => ({ launched: coachLaunched }));

  // Holds for all that follows, and for nothing but the coach.
  api.addHook('preHandler', async ({ routeOptions }) => {
    // The route's address may carry a prefix such as /api/v1, hence the comparison of its end. A
    // request without a matched route has no address here and is refused too.
    if (coachLaunched || routeOptions.url?.endsWith('/tavik/status')) return;
    throw new Refusal(403, 'Tavik.NotLaunched', 'تاویک هنوز فعال نشده است.');
  });

  serve('GET /tavik/suggestions', {}, async ({ userId }) =>
    builtInWriter.starters(await collectStarterFacts(sql, userId, now())),
  );

  const chatLimit = perUser(100).config.rateLimit;
  // Keyed by the body object itself, so an entry can be collected together with its request. A
  // copied or replaced body would no longer find its need in the handler.
  const needs = new WeakMap<ChatRequest, Need>();
  /** Runs before each answer: whoever is in danger gets help, whatever the limits say. */
  const allowList = async (request: FastifyRequest) => {
    // The cast holds only for a body that has already been parsed and checked.
    const body = request.body as ChatRequest;
    const need = await reading.run(request.userId, async () => needOf(turnsOf(body)));
    // Stored whether or not help is needed, since the handler counts on an entry for each chat it
    // answers.
    needs.set(body, need);
    return need.help;
  };
  serve(
    'POST /tavik/chat',
    {
      body: TavikChatRequest,
      bodyLimit: 750 * 1024, // a dozen long replies come back as the conversation
      config: { rateLimit: { ...chatLimit, allowList }, line: chatting, countedApart: true },
    },
    ({ userId, body }, reply) =>
      answerChat(context, { userId, turns: turnsOf(body), need: needs.get(body)! }, abortWhenGone(reply)),
  );

  serve(
    'POST /tavik/exams',
    { body: TavikExamRequest, once: 'long', config: { ...perUser(60).config, line: writing } },
    async ({ userId, newId, body: { subject, questionCount: count } }, reply) => {
      // Facts are read in the student's own queue, which is free again before the slow writing
      // starts.
      const facts = await oneAtATime(userId, () => collectFacts(sql, userId, now()));
      const decks = await listDecks(sql, userId);
      // Passed to the writer as a function, so cards are read only for the decks it chooses, again
      // in the student's queue.
      const cardsOf = (chosen: typeof decks) =>
        oneAtATime(userId, () =>
          listQuizCards(
            sql,
            userId,
            chosen.map(({ id }) => id),
          ),
        );
      const writer = await writerFor(context, userId);
      // An empty subject becomes null, meaning no topic. The signal from abortWhenGone lets the
      // writing stop when the student leaves.
      const exam = await writer.exam(
        { topic: subject || null, count, decks, cardsOf, asked: await findAskedBefore(sql, userId) },
        facts,
        abortWhenGone(reply),
      );
      // Returns the storing as a function for serve to run, so a failed writing leaves no exam
      // behind. The time is taken when that function runs, not when the facts were read.
      return () => addExam(sql, { userId, id: newId }, exam, now());
    },
  );
  serve('GET /tavik/exams', { query: TavikExamQuery }, ({ userId, query }) => listExams(sql, userId, query));
  serve('GET /tavik/exams/:id', { params }, ({ userId, params: { id } }) => findExam(sql, { userId, id }));
  serve(
    'POST /tavik/exams/:id/attempts',
    { params, body: TavikAttemptRequest, once: true, ...perUser(200) },
    ({ userId, params: { id }, body }) => addAttempt(sql, { userId, examId: id }, body, now()),
  );

  // Uses the same api, so the launch check covers the reports as well.
  reportRoutes(api, context);
}
