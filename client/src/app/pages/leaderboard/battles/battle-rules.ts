/*
 * Pure helpers that turn a challenge into what the battle widgets show, and typed text into a
 * search query. They keep no state and do not call one another. The time label takes the present
 * moment as a parameter, so a caller can fix the clock.
 */
import { toPersianDigits } from '#contract/rules/digits';
import type { Challenge, ChallengeProgress } from '#contract/arena';
import { DAY_MS, HOUR_MS } from '#contract/rules/tehran-day';

const LONGEST_QUERY = 40;
const SHORTEST_QUERY = 2;

/** The challenger's part of all XP, in per cent. */
export function battleShare(progress: ChallengeProgress | null | undefined): number {
  const { challengerXp = 0, challengedXp = 0 } = progress ?? {};
  const sum = challengerXp + challengedXp;
  // Without XP on either side the share is an even 50, which also avoids dividing by zero; 30
  // against 10 gives 75.
  return sum > 0 ? Math.round((challengerXp / sum) * 100) : 50;
}

export function remainingTimeLabel(endAt: string | null | undefined, now = Date.now()): string {
  const left = Date.parse(endAt ?? '') - now;
  // NaN would slip through the next check, and its parts would be filtered out, so a bad date
  // would read as less than an hour.
  if (Number.isNaN(left)) return '';
  if (left <= 0) return 'پایان یافت';
  const days = Math.floor(left / DAY_MS);
  const hours = Math.floor((left % DAY_MS) / HOUR_MS);
  // Zero parts drop out: 26.5 hours give 1 day and 2 hours, exactly 48 hours only 2 days.
  const parts = [days && `${days} روز`, hours && `${hours} ساعت`].filter(Boolean);
  return toPersianDigits(parts.join(' ')) || 'کمتر از یک ساعت';
}

export function isBattleWon({ winnerId, isMe, challengerId, challengedId }: Challenge): boolean {
  // The reader is the challenger when isMe is set, otherwise the challenged one.
  return !!winnerId && winnerId === (isMe ? challengerId : challengedId);
}

export function opponentName(battle: Challenge): string {
  return (
    battle.isMe
      ? `${battle.challengedFirstName} ${battle.challengedLastName}`
      : `${battle.challengerFirstName} ${battle.challengerLastName}`
  ).trim();
}

/** Null for what is too short to be searched for. Half an emoji could not be sent. */
export function cleanOpponentQuery(typed: string): string | null {
  // Spreading splits by code points, so the cut at 40 cannot part a surrogate pair.
  const query = [...typed.trim()].slice(0, LONGEST_QUERY).join('');
  return query.length < SHORTEST_QUERY ? null : query;
}
