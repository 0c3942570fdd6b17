import { toPersianDigits } from '#contract/rules/digits';
import type { Sql } from '../core/database';
import { networkOf } from '../core/network-of';
import { Refusal } from '../core/refusal';
import { SlotsOfEach } from '../core/slots';

/** So many at once. Then each of them is forgotten after its share of the minutes, and makes room for another. */
interface Limit {
  per: 'number and address' | 'number' | 'address' | 'device' | 'newcomers' | 'server';
  most: number;
  minutes: number;
}

/**
 * How often something may be tried. A whole school may share an address, and nobody should be able to lock
 * out the owner of a number from elsewhere: so the narrowest limit is for a number from one address, and a device
 * on which the student was signed in before meets only its own.
 */
const LIMITS = {
  register: [
    { per: 'number and address', most: 10, minutes: 10 },
    { per: 'number', most: 100, minutes: 60 },
    { per: 'address', most: 1000, minutes: 60 },
  ],
  password: [
    { per: 'device', most: 10, minutes: 10 },
    { per: 'number and address', most: 10, minutes: 10 },
    { per: 'number', most: 100, minutes: 60 },
    { per: 'address', most: 300, minutes: 10 },
  ],
  send: [
    { per: 'device', most: 5, minutes: 10 },
    { per: 'number and address', most: 5, minutes: 10 },
    { per: 'number', most: 10, minutes: 60 },
    { per: 'address', most: 1000, minutes: 60 },
  ],
  code: [
    { per: 'device', most: 15, minutes: 10 },
    { per: 'number and address', most: 15, minutes: 10 },
    { per: 'address', most: 300, minutes: 10 },
  ],
} satisfies Record<string, Limit[]>;

type Kind = keyof typeof LIMITS | 'message';

/** Who tries: with which number, from where, and on which device if it is known to be the student's. */
export interface Attempt {
  phone: string;
  address: string;
  device?: string;
  /** Nobody has an account with this number yet. */
  isNew?: boolean;
}

/** Slows down whoever guesses passwords and codes or has many messages sent. Counts for all server processes. */
export class Attempts {
  /** Of each network. Those that come to nothing take connections to the database too. */
  private readonly counting = new SlotsOfEach(4);

  constructor(
    private readonly sql: Sql,
    private readonly messagesPerHour: number,
  ) {}

  /** Comes before the attempt itself, or many at once would all get through. What is refused doesn't count. */
  async count(kind: Kind, attempt: Attempt) {
    await this.counting.run(networkOf(attempt.address), () => this.countNow(kind, attempt));
  }

  private async countNow(kind: Kind, attempt: Attempt) {
    await this.sql.begin(async tx => {
      for (const { per, key, most, minutes } of this.limitsFor(kind, attempt)) {
        const pause = (minutes * 60) / most;
        const [counted] = await tx`
          insert into identity.attempts as kept values (${key}, now() + ${pause} * interval '1 second')
          on conflict (key) do update
          set ends_at = greatest(kept.ends_at, now()) + ${pause} * interval '1 second'
          where kept.ends_at <= now() + ${pause * (most - 1)} * interval '1 second'
          returning key`;
        if (counted) continue;
        const [{ seconds }] = await tx<[{ seconds: number }]>`
          select extract(epoch from ends_at - now()) - ${pause * (most - 1)} as seconds
          from identity.attempts where key = ${key}`;
        throw new TooManyAttempts(kind, per, seconds);
      }
    });
  }

  /** It was a good one, or came to nothing. */
  async uncount(kind: Kind, attempt: Attempt) {
    for (const { key, most, minutes } of this.limitsFor(kind, attempt)) {
      await this.sql`
        update identity.attempts set ends_at = ends_at - ${(minutes * 60) / most} * interval '1 second'
        where key = ${key}`;
    }
  }

  /** What was tried with this number no longer counts, from wherever it was. */
  async forget(kind: Kind, phone: string) {
    const key = `${kind} ${phone}`;
    await this.sql`delete from identity.attempts where key = ${key} or starts_with(key, ${key + ' '})`;
  }

  private limitsFor(kind: Kind, { phone, address, device, isNew }: Attempt) {
    const network = networkOf(address);
    const keys = {
      device: `${phone} ${device}`,
      'number and address': `${phone} ${network}`,
      number: phone,
      address: network,
      newcomers: 'newcomers',
      server: '',
    };
    const limits: Limit[] = kind === 'message' ? this.messageLimits() : LIMITS[kind];
    return limits
      .filter(({ per }) =>
        kind === 'message' ? isNew || per !== 'newcomers' : (per === 'device') === Boolean(device),
      )
      .map(limit => ({ ...limit, key: `${kind} ${keys[limit.per]}` }));
  }

  /**
   * Half of an hour's messages at once and half in its course are never more in any hour. One network gets half, and
   * numbers without an account three quarters: anybody can invent some, and students have to get in.
   */
  private messageLimits(): Limit[] {
    const most = Math.ceil(this.messagesPerHour / 2);
    return [
      { per: 'address', most: Math.ceil(most / 2), minutes: 60 },
      { per: 'newcomers', most: Math.ceil(most * 0.75), minutes: 60 },
      { per: 'server', most, minutes: 60 },
    ];
  }
}

export class TooManyAttempts extends Refusal {
  constructor(
    kind: Kind,
    /** Whose attempts were too many. */
    readonly per: Limit['per'],
    seconds: number,
  ) {
    const minutes = toPersianDigits(Math.max(1, Math.ceil(seconds / 60)));
    const otherWay = kind === 'password' ? ' یا با پیامک وارد شوید' : '';
    super(
      429,
      'System.TooManyRequests',
      `تعداد درخواست‌ها زیاد بود. ${minutes} دقیقه دیگر دوباره امتحان کنید${otherWay}.`,
    );
    this.retryAfter = seconds;
  }
}
