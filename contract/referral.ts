import * as z from 'zod';
import { clamp } from './rules/clamp';
import { toLatinDigits } from './rules/digits';
import { ReferralChannel } from './rules/referral-channel';

/** Where a student stands with inviting friends. */
export interface ReferralSummary {
  code: string;
  link: string;
  /** People who redeemed the code. */
  invitedCount: number;
  /** Of those, the ones who have studied since. */
  activatedCount: number;
  xpEarned: number;
  /** How many more the code takes. */
  remainingInvites: number;
  rewardSummary?: string;
}

/** Somebody who redeemed a student's code. */
export interface ReferralInvitee {
  displayName: string;
  avatarUrl?: string;
  /** Activated, also as 1, after the first study. */
  status: string | number;
}

/** Whose code it is, for somebody who isn't signed in. */
export interface Inviter {
  code: string;
  inviterFirstName: string;
}

/** What an invite card tells. Whatever is absent is not drawn. */
export interface InviteCardData {
  name?: string;
  rank?: string | number;
  /** Of study. */
  hours?: string | number;
  code: string;
  link: string;
  reward?: string;
}

/** However it was typed. */
export const InviteCode = z
  .string('کد دعوت را وارد کن.')
  .max(40, 'کد دعوت درست نیست.')
  .transform(typed => toLatinDigits(typed).trim().toUpperCase());

export const RedeemRequest = z.object({
  code: InviteCode,
  channel: z.enum(ReferralChannel).default(ReferralChannel.Unknown),
  deviceFingerprint: z.string().max(200).nullish(),
});
export type RedeemRequest = z.input<typeof RedeemRequest>;

export const InviteesQuery = z.object({ limit: z.coerce.number().int().min(1).max(100).default(50) });

/** In pixels. Other sizes are brought into the range. */
export const QrQuery = z.object({
  size: z.coerce
    .number()
    .default(512)
    .transform(size => Math.round(clamp(size, 128, 1024))),
});

const allowed = z.stringbool().default(false);
/** What the student allows on the card. */
export const CardQuery = z.object({ name: allowed, rank: allowed, hours: allowed });
export type CardQuery = z.infer<typeof CardQuery>;

/** The code's picture, `/referral/qr`, comes without an envelope. */
export interface ReferralEndpoints {
  'GET /referral/me': { reply: ReferralSummary };
  'GET /referral/code/:code': { reply: Inviter };
  'GET /referral/invitees': { query: { limit?: number }; reply: ReferralInvitee[] };
  'POST /referral/redeem': { body: RedeemRequest; reply: void };
  'GET /referral/card-data': { query: Partial<CardQuery>; reply: InviteCardData };
}
