import type { JobHandler } from './jobs';
import { LIFETIME_SECONDS } from './tokens';

/** Removes the events that every process has fetched, and the revocations of tokens that have expired. */
export const sweepCore = (): JobHandler => ({
  every: 60_000,
  async run(tx) {
    await tx`delete from events where made_at < now() - interval '5 minutes'`;
    await tx`delete from revocations where issued_until < now() - ${LIFETIME_SECONDS} * interval '1 second'`;
  },
});
