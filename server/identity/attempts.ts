import { toPersianDigits } from '#contract/rules/digits';
import type { Sql } from '../core/database';
import { networkOf } from '../core/network-of';
import { Refusal } from '../core/refusal';

interface Limit {
  per: 'number and address' | 'number' | 'address' | 'server';
  most: number;
  minutes: number;
}

/**
 * How often something may be tried. A whole school may share an address, and nobody should be able to lock
 * out the owner of a number from elsewhere: so the narrowest limit is for a number from one address.
 */
const LIMITS = {
  register: [
    { per: 'number and address', most: 10, minutes: 10 },
    { per: 'number', most: 100, minutes: 60 },
    { per: 'address', most: 1000, minutes: 60 },
  ],
  password: [
    { per: 'number and address', most: 10, minutes: 10 },
    { per: 'number', most: 100, minutes: 60 },
    { per: 'address', most: 300, minutes: 10 },
  ],
  send: [
    { per: 'number and address', most: 5, minutes: 10 },
    { per: 'number', most: 10, minutes: 60 },
    { per: 'address', most: 1000, minutes: 60 },
  ],
  code: [
    { per: 'number and address', most: 15, minutes: 10 },
    { per: 'address', most: 300, minutes: 10 },
  ],
} satisfies Record<string, Limit[]>;

type Kind = keyof typeof LIMITS | 'message';

/** Slows down whoever guesses passwords and codes or has many messages sent. Counts for all server processes. */
export class Attempts {
  constructor(
    private readonly sql: Sql,
    private readonly messagesPerHour: number,
  ) {}

  /** Comes before the attempt itself, or many at once would all get through. */
  async count(kind: Kind, phone: string, address: string) {
    for (const { key, most, minutes } of this.limitsFor(kind, phone, address)) {
      const [{ count, seconds }] = await this.sql<[{ count: number; seconds: number }]>`
        insert into identity.attempts as kept values (${key}, 1, now() + ${minutes} * interval '1 minute')
        on conflict (key) do update set
          count = case when kept.ends_at > now() then kept.count + 1 else 1 end,
          ends_at = case when kept.ends_at > now() then kept.ends_at else excluded.ends_at end
        returning count, extract(epoch from ends_at - now()) as seconds`;
      if (count > most) throw tooMany(seconds);
    }
  }

  /** It was a good one. */
  async forgive(kind: Kind, phone: string, address: string) {
    const keys = this.limitsFor(kind, phone, address).map(({ key }) => key);
    await this.sql`update identity.attempts set count = count - 1 where key = any(${keys}) and count > 0`;
  }

  /** What was tried with this number no longer counts, from wherever it was. */
  async forget(kind: Kind, phone: string) {
    const key = `${kind} ${phone}`;
    await this.sql`delete from identity.attempts where key = ${key} or starts_with(key, ${key + ' '})`;
  }

  private limitsFor(kind: Kind, phone: string, address: string) {
    const network = networkOf(address);
    const keys = { 'number and address': `${phone} ${network}`, number: phone, address: network, server: '' };
    const limits: Limit[] =
      kind === 'message' ? [{ per: 'server', most: this.messagesPerHour, minutes: 60 }] : LIMITS[kind];
    return limits.map(limit => ({ ...limit, key: `${kind} ${keys[limit.per]}` }));
  }
}

function tooMany(seconds: number): Refusal {
  const minutes = toPersianDigits(Math.ceil(seconds / 60));
  const message = `تعداد درخواست‌ها زیاد بود. ${minutes} دقیقه دیگر دوباره امتحان کنید.`;
  return Object.assign(new Refusal(429, 'System.TooManyRequests', message), { retryAfter: seconds });
}
