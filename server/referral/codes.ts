import { randomInt } from 'node:crypto';
import { AccountStatus } from '#contract/rules/user';
import type { Query } from '../core/database';

/** Without what is easily mistaken for something else when read out or copied from a picture. */
const LETTERS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';
const LENGTH = 6;

/** The student's own code, the same ever after. */
export async function codeOf(sql: Query, userId: string): Promise<string> {
  for (;;) {
    const [kept] = await sql<[{ code: string }?]>`select code from referral.codes where user_id = ${userId}`;
    if (kept) return kept.code;
    const code = Array.from({ length: LENGTH }, () => LETTERS[randomInt(LETTERS.length)]).join('');
    await sql`insert into referral.codes ${sql({ userId, code })} on conflict do nothing`;
  }
}

/** Whose code it is, unless the account was closed. */
export async function findInviter(sql: Query, code: string) {
  const [inviter] = await sql<[{ userId: string; code: string; firstName: string }?]>`
    select user_id, code, first_name from referral.codes join identity.users on id = user_id
    where code = ${code} and status = ${AccountStatus.Active}`;
  return inviter;
}
