import type { Registration } from '#contract/identity';
import type { Query, Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { hashPassword } from './passwords';
import { type Account, findAccount } from './users';

interface Registered {
  phone: string;
  /** Of the device that asks, if it registered. */
  receipt?: string | null;
}

/** Returns the receipt by which the device can show later that it was the one who registered. */
export async function register(
  sql: Query,
  { phone, password, firstName, lastName }: Registration,
  address: string,
) {
  if (await findAccount(sql, phone)) {
    throw new Refusal(409, 'Identity.PhoneAlreadyRegistered', 'این شماره قبلاً ثبت شده است.');
  }
  const registration = {
    phone,
    firstName,
    lastName,
    passwordHash: await hashPassword({ password, address }),
  };
  const [{ id }] = await sql<[{ id: string }]>`
    insert into identity.registrations ${sql(registration)} returning id`;
  return id;
}

/** The one that this device made, else the latest. */
export async function findRegistration(sql: Query, { phone, receipt = null }: Registered) {
  const [registration] = await sql<{ id: string; passwordHash: string }[]>`
    select id, password_hash from identity.registrations where phone = ${phone}
    order by id is not distinct from ${receipt} desc, created_at desc limit 1`;
  return registration;
}

/**
 * The number's owner has shown that it is theirs. Somebody else may have registered it too: so the password
 * counts only if this device chose it. Without one the owner signs in by code, and may set one by a reset.
 */
export async function openAccount(
  sql: Sql,
  { phone, receipt = null }: Registered,
): Promise<Account | undefined> {
  return sql.begin(async tx => {
    const registration = await findRegistration(tx, { phone, receipt });
    if (!registration) return undefined;
    await tx`
      insert into identity.users (phone, first_name, last_name, password_hash)
      select phone, first_name, last_name, case when id = ${receipt} then password_hash end
      from identity.registrations where id = ${registration.id}
      on conflict (phone) do nothing`;
    await tx`delete from identity.registrations where phone = ${phone}`;
    return findAccount(tx, phone);
  });
}
