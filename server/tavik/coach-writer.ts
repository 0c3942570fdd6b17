import type { TavikChatReply, TavikChatTurn, TavikSuggestion } from '#contract/tavik';
import type { FlashDeck } from '#contract/knowledge';
import type { QuizCard } from '../knowledge/decks';
import type { AskedBefore, Exam } from './exam-question';
import type { ReportWords } from './built-in/report-words';
import type { ReportFigures } from './report-figures';
import type { StarterFacts, StudyFacts } from './study-facts';

export interface ExamWish {
  /** Null for the subject that needs it most. */
  topic: string | null;
  count: number;
  decks: readonly FlashDeck[];
  cardsOf(decks: readonly FlashDeck[]): Promise<readonly QuizCard[]>;
  /** These are only asked again where no others are left. */
  asked: AskedBefore;
}

/**
 * Gives the coach its words. Every number comes from the server, whoever writes. What can't be written is refused
 * with a `Refusal`.
 */
export interface CoachWriter {
  /** Answers the last turn, a student's question. Stops when nobody waits for the answer any more. */
  reply(turns: TavikChatTurn[], facts: StudyFacts, signal: AbortSignal): Promise<TavikChatReply>;
  /** At most as many questions as are wished for, each with one right answer. */
  exam(wish: ExamWish, facts: StudyFacts, signal: AbortSignal): Promise<Exam>;
  /** Says what the figures of a report mean. */
  reportWords(figures: ReportFigures, signal: AbortSignal): Promise<ReportWords>;
  /** First questions that fit the student's study. */
  starters(facts: StarterFacts): TavikSuggestion[];
}
