import type { TavikChatReply, TavikChatTurn, TavikSuggestion } from '#contract/tavik';
import type { StudyFacts } from './study-facts';

/**
 * Gives the coach its words. Every number comes from the server, whoever writes. What can't be written is refused
 * with a `Refusal`.
 */
export interface CoachWriter {
  /** Answers the last turn, a student's question. Stops when nobody waits for the answer any more. */
  reply(turns: TavikChatTurn[], facts: StudyFacts, signal: AbortSignal): Promise<TavikChatReply>;
  /** First questions that fit the student's study. */
  starters(facts: StudyFacts): TavikSuggestion[];
}
