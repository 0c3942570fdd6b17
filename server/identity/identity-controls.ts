/*
 * Adds two routes that go by phone number: one closes a student's sessions or revokes the access
 * tokens, the other reads the messages to a number from the outbox in the data folder.
 */
import { Revocation } from '#contract/controls';
import type { Api } from '../core/api';
import type { Query } from '../core/database';
import { notFound } from '../core/refusal';
import type { Context } from '../subsystem';
import { closeSessionsOf, revokeAccessTokensOf } from './sessions';
import { SmsOutbox } from './sms';
import { findAccount } from './users';

export function identityControls(api: Api, { sql, dataFolder }: Context) {
  // The number is looked up before the chosen function runs, so an unknown one ends in notFound
  // with nothing revoked.
  api.post('/revoke', { schema: { body: Revocation } }, async ({ body }) =>
    (body.what === 'session' ? closeSessionsOf : revokeAccessTokensOf)(sql, await userIdOf(sql, body.phone)),
  );
  api.get<{ Params: { phone: string } }>('/sms/:phone', ({ params }) =>
    new SmsOutbox(dataFolder).read(params.phone),
  );
}

/** Tests know a student by the phone number. */
export async function userIdOf(sql: Query, phone: string): Promise<string> {
  const account = await findAccount(sql, phone);
  if (!account) throw notFound();
  return account.id;
}
