import * as z from 'zod';
import { isBattleLength } from './rules/battle';

/** From Saturday on, by the Jalali month, or all time. */
export const RankingPeriod = z.enum(['week', 'month', 'all']);
export type RankingPeriod = z.infer<typeof RankingPeriod>;

export interface LeaderboardEntry {
  userId: string;
  rank: number;
  firstName: string;
  lastName: string;
  avatarUrl: string | null;
  totalXp: number;
  totalStudyMinutes: number;
  isMe: boolean;
  field: string | null;
  grade: string | null;
}

/** The head of the ranking and those around the viewer. */
export interface LeaderboardWindow {
  top: LeaderboardEntry[];
  around: LeaderboardEntry[];
  /** 0 without a rank. */
  myRank: number;
}

export interface RoomRankEntry {
  roomId: string;
  rank: number;
  title: string;
  memberCount: number;
  totalStudyMinutes: number;
}

export interface MyRankSummary {
  rank: number;
  totalXp: number;
  totalStudyMinutes: number;
  streak: number;
  level: number;
}

export type ChallengeStatus = 'pending' | 'active' | 'completed';

/** A contest for XP between two students, which the app calls a battle. */
export interface Challenge {
  id: string;
  status: ChallengeStatus;
  /** The viewer sent it. */
  isMe: boolean;
  challengerId: string;
  challengerFirstName: string;
  challengerLastName: string;
  challengerAvatarUrl: string | null;
  challengedId: string;
  challengedFirstName: string;
  challengedLastName: string;
  challengedAvatarUrl: string | null;
  durationDays: number;
  endAt: string | null;
  /** Null for a draw. */
  winnerId: string | null;
}

/** The XP that each side has gained so far. */
export interface ChallengeProgress {
  challengerXp: number;
  challengedXp: number;
}

export const ChallengeRequest = z.object({
  challengedUserId: z.uuid('این کاربر پیدا نشد.'),
  /** As the challenger saw the name. Nobody is found by it. */
  challengedUsername: z.string().max(200),
  durationDays: z.int().refine(isBattleLength, 'مدت نبرد درست نیست.'),
});
export interface ChallengeRequest {
  challengedUserId: string;
  challengedUsername: string;
  durationDays: number;
}
export const ChallengeAnswer = z.object({ accept: z.boolean() });
export const ChallengeAddress = z.object({ id: z.uuid() });

const count = (usual: number, most: number) => z.coerce.number().int().min(0).max(most).default(usual);

export const LeaderboardQuery = z.object({
  period: RankingPeriod.default('all'),
  metric: z.literal('xp').default('xp'),
  top: count(15, 100),
  above: count(3, 20),
  below: count(2, 20),
});
export interface LeaderboardQuery {
  period: RankingPeriod;
  metric: 'xp';
  top: number;
  above: number;
  below: number;
}

export const RoomRanksQuery = z.object({
  period: RankingPeriod.default('all'),
  page: z.coerce.number().int().min(1).max(1000).default(1),
  pageSize: z.coerce.number().int().min(1).max(50).default(10),
});

export interface ArenaEndpoints {
  'GET /leaderboard/users/window': { query: LeaderboardQuery; reply: LeaderboardWindow };
  /** The best first. */
  'GET /leaderboard/rooms': {
    query: { period: RankingPeriod; page: number; pageSize: number };
    reply: RoomRankEntry[];
  };
  'GET /leaderboard/my-rank': { reply: MyRankSummary };
  'GET /challenges/mine': { reply: Challenge[] };
  'GET /challenges/:id/progress': { reply: ChallengeProgress };
  'POST /challenges': { body: ChallengeRequest; reply: void };
  'PUT /challenges/:id/respond': { body: { accept: boolean }; reply: void };
}
