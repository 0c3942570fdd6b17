import type { JobHandler } from './jobs';
import { LIFETIME_SECONDS } from './tokens';

/** Removes the events that every process has fetched, the revocations of tokens that have expired, and old answers. */
export const cleanUpCore = (): JobHandler => ({
  every: 60_000,
  async run(tx) {
    await tx`delete from events where made_at < now() - interval '5 minutes'`;
    await tx`delete from answered where made_at < now() - interval '1 day'`;
    await tx`delete from revocations where issued_until < now() - ${LIFETIME_SECONDS} * interval '1 second'`;
  },
});
