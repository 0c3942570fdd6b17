/*
 * Checks the pure rules of rankings and battles with small tables of input and expected output.
 * Entries and battles are cast from partial objects that carry just the fields a case needs.
 */
import { expect, it } from 'vitest';
import type { Challenge, LeaderboardEntry } from '#contract/arena';
import { firstLetter } from '#app/shared/persian/first-letter';
import { hoursMinutesLabel, nextRankGap, personColor, roomTint, shareOf } from './arena-rules';
import {
  battleShare,
  cleanOpponentQuery,
  isBattleWon,
  opponentName,
  remainingTimeLabel,
} from './battles/battle-rules';

const HOUR = 3_600_000;

// 125 minutes are 2 × 60 + 5. Fractions are cut before the split, so 59.9 gives 0:59, and negative
// or absent values count as zero.
it.each([
  [125, '۲:۰۵'],
  [59.9, '۰:۵۹'],
  [600, '۱۰:۰۰'],
  [-3, '۰:۰۰'],
  [undefined, '۰:۰۰'],
])('writes %s minutes as %s', (minutes, label) => {
  expect(hoursMinutesLabel(minutes)).toBe(label);
});

it('gives the same colour for the same text, and a first letter that is whole', () => {
  // An empty text sums to 0 and takes the first colour of either list.
  expect([personColor(''), roomTint('')]).toEqual(['var(--color-primary)', 'var(--color-room-1)']);
  // The hash adds character codes, so the order of letters makes no difference: 97 + 98 either
  // way.
  expect(personColor('ab')).toBe(personColor('ba'));
  expect([firstLetter('  🎯 هدف'), firstLetter('  '), firstLetter(null)]).toEqual(['🎯', '؟', '؟']);
  // 20 of 10 is capped at 1, and a best of 0 gives 0 instead of a division by zero.
  expect([shareOf(5, 10), shareOf(20, 10), shareOf(5, 0)]).toEqual([0.5, 1, 0]);
});

it('says what is missing to the rank above, if that one is on the board', () => {
  const entry = (rank: number, totalXp: number, isMe = false) =>
    ({ rank, totalXp, isMe }) as LeaderboardEntry;
  expect(nextRankGap([entry(7, 220), entry(8, 100, true)])).toEqual({ points: 120, rank: 7 });
  // No gap is reported for a tie, for a missing rank 7, or for the viewer who is first.
  expect(nextRankGap([entry(7, 100), entry(8, 100, true)])).toBeNull();
  expect(nextRankGap([entry(6, 220), entry(8, 100, true)])).toBeNull();
  expect(nextRankGap([entry(1, 220, true), entry(2, 100)])).toBeNull();
});

// 30 of 40 points are 75 per cent, 1 of 3 is rounded to 33, and a battle without points stands
// even at 50.
it.each([
  [30, 10, 75],
  [1, 2, 33],
  [0, 0, 50],
])('%i XP against %i are %i per cent', (challengerXp, challengedXp, share) => {
  expect(battleShare({ challengerXp, challengedXp })).toBe(share);
});

it.each([
  [1.5 * HOUR, '۱ ساعت'],
  [25 * HOUR, '۱ روز ۱ ساعت'],
  [48 * HOUR, '۲ روز'],
  [HOUR / 6, 'کمتر از یک ساعت'],
  [-1, 'پایان یافت'],
])('says how long a battle still lasts: %i ms', (left, label) => {
  // A fixed instant, passed in as the current time, keeps the labels independent of the clock.
  const now = Date.parse('2026-04-20T08:00Z');
  expect(remainingTimeLabel(new Date(now + left).toISOString(), now)).toBe(label);
  expect([remainingTimeLabel(null, now), remainingTimeLabel('soon', now)]).toEqual(['', '']);
});

it('knows the winner and the opponent from either side', () => {
  const battle = {
    challengerId: 'a',
    challengerFirstName: 'سارا',
    challengerLastName: 'کریمی',
    challengedId: 'b',
    challengedFirstName: 'رضا',
    challengedLastName: '',
    winnerId: 'b',
  } as Challenge;
  // The winner is the challenged side, and `isMe` marks the viewer as the challenger, who has
  // therefore lost.
  expect([true, false].map(isMe => isBattleWon({ ...battle, isMe }))).toEqual([false, true]);
  expect(isBattleWon({ ...battle, isMe: true, winnerId: null })).toBe(false);
  expect([true, false].map(isMe => opponentName({ ...battle, isMe }))).toEqual(['رضا', 'سارا کریمی']);
});

it('searches for two letters or more, cut without halving an emoji', () => {
  expect([' ع ', ' عل '].map(cleanOpponentQuery)).toEqual([null, 'عل']);
  // 39 letters and one emoji make 40 characters; the emoji counts once although it takes two
  // UTF-16 units.
  expect(cleanOpponentQuery('ا'.repeat(39) + '🎯🎯')).toBe('ا'.repeat(39) + '🎯');
});
