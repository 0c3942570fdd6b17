import { MAX_CHAT_MESSAGE, type TavikChatReply, type TavikChatTurn } from '#contract/tavik';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { isAboutStudy, isInDanger } from './built-in/danger';
import { callForHelp } from './built-in/limits';
import { paragraphs } from './built-in/words';
import { builtInWriter } from './built-in/writer';
import { oneAtATime } from './one-at-a-time';
import { collectFacts } from './study-facts';
import { writerFor } from './writer-for';

/** So many of the student's messages are looked through for danger. */
const LATEST = 3;

/** Whether the student's latest messages speak of danger, each by itself or together. */
export function speaksOfDanger(turns: readonly TavikChatTurn[]): boolean {
  const said = turns.filter(({ role }) => role === 'user').slice(-LATEST);
  const texts = said.map(({ content }) => content);
  return [...texts, texts.join(' ')].some(isInDanger);
}

/** Whoever is in danger gets help before any limit, and from no language model. */
export async function answerChat(
  context: Context,
  userId: string,
  turns: TavikChatTurn[],
  signal: AbortSignal,
): Promise<TavikChatReply> {
  const message = turns.at(-1)!.content;
  const needsHelp = speaksOfDanger(turns);
  if (needsHelp && (isInDanger(message) || !isAboutStudy(message))) {
    return { reply: callForHelp, followUps: [] };
  }
  if (!message) {
    throw new Refusal(400, 'Tavik.MessageRequired', 'پیام خالی است. چیزی بنویس و دوباره بفرست.');
  }
  if (message.length > MAX_CHAT_MESSAGE) {
    throw new Refusal(400, 'Tavik.MessageTooLong', 'پیام خیلی بلند است. کوتاه‌ترش کن و دوباره بفرست.');
  }
  const facts = await oneAtATime(userId, () => collectFacts(context.sql, userId, context.now()));
  if (!needsHelp) return (await writerFor(context, userId)).reply(turns, facts, signal);
  const { reply, followUps } = await builtInWriter.reply(turns, facts, signal);
  return { reply: paragraphs(callForHelp, reply), followUps };
}
