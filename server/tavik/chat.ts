import { MAX_CHAT_MESSAGE, type TavikChatReply, type TavikChatTurn } from '#contract/tavik';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { careBefore, helpAfter, whereHelpIs } from './built-in/limits';
import { feelingsIn, isInDanger, isSad, isSurelyOther, mayBeInDanger } from './built-in/message-kind';
import { paragraphs } from './built-in/words';
import { builtInWriter } from './built-in/writer';
import { oneAtATime } from './one-at-a-time';
import { collectFacts } from './study-facts';
import { writerFor } from './writer-for';

/** So many of the student's messages are looked through for danger. */
const LATEST = 3;

export interface Need {
  /** Nothing but help. */
  help: boolean;
  /** A caring word before the answer. */
  care: boolean;
  /** Below the answer, where help is. */
  hint: boolean;
}

/**
 * What a student needs who writes this. A call for help may be spread over several messages, and holds until something
 * else is surely meant.
 */
export function needOf(turns: readonly TavikChatTurn[]): Need {
  const said = turns.filter(({ role }) => role === 'user').slice(-LATEST);
  const texts = said.map(({ content }) => content);
  const last = feelingsIn(texts.at(-1) ?? '');
  const isCalling = [...texts, texts.join(' ')].map(feelingsIn).some(isInDanger);
  return {
    help: isInDanger(last) || (isCalling && !isSurelyOther(last)),
    care: isSad(last),
    hint: isCalling || mayBeInDanger(last),
  };
}

/** Whoever is in danger gets help before any limit, and from no language model. */
export async function answerChat(
  context: Context,
  { userId, turns, need }: { userId: string; turns: TavikChatTurn[]; need: Need },
  signal: AbortSignal,
): Promise<TavikChatReply> {
  const message = turns.at(-1)!.content;
  if (need.help) return { reply: helpAfter(turns.at(-2)?.content), followUps: [] };
  if (!message) {
    throw new Refusal(400, 'Tavik.MessageRequired', 'پیام خالی است. چیزی بنویس و دوباره بفرست.');
  }
  if (message.length > MAX_CHAT_MESSAGE) {
    throw new Refusal(400, 'Tavik.MessageTooLong', 'پیام خیلی بلند است. کوتاه‌ترش کن و دوباره بفرست.');
  }
  const facts = await oneAtATime(userId, () => collectFacts(context.sql, userId, context.now()));
  if (!need.care && !need.hint) return (await writerFor(context, userId)).reply(turns, facts, signal);
  const { reply, followUps } = await writerFor(context, userId)
    .then(writer => writer.reply(turns, facts, signal))
    .catch(() => builtInWriter.reply(turns, facts, signal)); // nobody who may need help is refused
  return {
    reply: paragraphs(need.care && careBefore(reply, turns), reply, need.hint && whereHelpIs(reply)),
    followUps,
  };
}
