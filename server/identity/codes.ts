import { createHmac, randomInt } from 'node:crypto';
import type { CodeEntry, CodePurpose, CodeRequest } from '#contract/identity';
import type { Query } from '../core/database';
import { Refusal } from '../core/refusal';

const MINUTES = 5;
const MAX_ATTEMPTS = 5;

export const codeExpired = () =>
  new Refusal(400, 'Identity.CodeExpired', 'کد منقضی شده است. کد تازه بگیرید.');

interface Asked {
  /** If it is known as the student's. */
  device?: string | undefined;
  /** A repeat after a lost answer has the same. */
  requestId: string;
}

/**
 * One-time codes. Each number has one for each purpose, the latest; only a keyed hash of it is kept. A device that is
 * known as the student's has its own, and all others share one.
 */
export class Codes {
  constructor(
    private readonly sql: Query,
    private readonly key: string,
  ) {}

  async create({ phone, purpose }: CodeRequest, { device = '', requestId }: Asked): Promise<string> {
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    await this.sql`
      insert into identity.codes (phone, purpose, device, code_hash, asked_by, expires_at)
      values (${phone}, ${purpose}, ${device}, ${this.hash(phone, purpose, code)}, ${requestId},
              now() + ${MINUTES} * interval '1 minute')
      on conflict (phone, purpose, device) do update
      set code_hash = excluded.code_hash, asked_by = excluded.asked_by, expires_at = excluded.expires_at,
          attempts = 0, taken_by = null`;
    return code;
  }

  /** It was not sent: who asks again gets another one. */
  async forgetRequest({ phone, purpose }: CodeRequest, requestId: string) {
    await this.sql`
      update identity.codes set asked_by = null
      where phone = ${phone} and purpose = ${purpose} and asked_by = ${requestId}`;
  }

  /** Whether the latest one can still be typed in, and was sent by this request if one is given. */
  async isOpen({ phone, purpose }: CodeRequest, { device = '', requestId }: Partial<Asked> = {}) {
    const { count } = await this.sql`
      select from identity.codes
      where phone = ${phone} and purpose = ${purpose} and device = ${device}
        and asked_by = coalesce(${requestId ?? null}, asked_by)
        and taken_by is null and attempts < ${MAX_ATTEMPTS} and expires_at > now() + interval '1 minute'`;
    return count > 0;
  }

  /** Refuses a wrong code. A right one stays good, long enough to think of a new password. */
  async check({ phone, code }: CodeEntry, purpose: CodePurpose, device = '') {
    const codeHash = this.hash(phone, purpose, code);
    // Counted before the comparison, or many guesses at once would all get through.
    const [kept] = await this.sql<{ codeHash: string; attempts: number }[]>`
      update identity.codes set attempts = attempts + 1
      where phone = ${phone} and purpose = ${purpose} and device = ${device} and taken_by is null
        and expires_at > now()
      returning code_hash, attempts`;
    if (!kept) throw codeExpired();
    const isRight = kept.codeHash === codeHash && kept.attempts <= MAX_ATTEMPTS;
    if (!isRight && kept.attempts >= MAX_ATTEMPTS) {
      throw new Refusal(400, 'Identity.CodeLocked', 'تلاش‌های ناموفق زیاد بود. کد تازه بگیرید.');
    }
    if (!isRight) throw new Refusal(400, 'Identity.WrongCode', 'کد درست نیست. دوباره بنویسید.');
    await this.sql`
      update identity.codes set attempts = attempts - 1, expires_at = now() + ${MINUTES} * interval '1 minute'
      where phone = ${phone} and purpose = ${purpose} and device = ${device} and code_hash = ${codeHash}`;
  }

  /** Refuses a wrong code, and uses up a right one. The same request may come again, as its answer can be lost. */
  async take(entry: CodeEntry, { purpose, device = '', requestId }: Asked & { purpose: CodePurpose }) {
    const codeHash = this.hash(entry.phone, purpose, entry.code);
    try {
      await this.check(entry, purpose, device);
      const { count } = await this.sql`
        update identity.codes set taken_by = ${requestId}
        where phone = ${entry.phone} and purpose = ${purpose} and device = ${device}
          and code_hash = ${codeHash} and taken_by is null`;
      if (count === 0) throw codeExpired();
    } catch (refusal) {
      // Whatever the device: the lost answer may have made it a known one. Only now, as the first try may still run.
      const { count: isRepeated } = await this.sql`
        select from identity.codes
        where phone = ${entry.phone} and purpose = ${purpose} and code_hash = ${codeHash}
          and taken_by = ${requestId} and expires_at > now()`;
      if (!isRepeated) throw refusal;
    }
  }

  private hash(phone: string, purpose: CodePurpose, code: string): string {
    return createHmac('sha256', this.key).update(`${phone} ${purpose} ${code}`).digest('base64url');
  }
}
