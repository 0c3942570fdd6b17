/*
 * Deletes attempts, codes, sessions and registrations that are past their time, all through the tx
 * it is given.
 */
import type { JobHandler } from '../core/jobs';

/** Removes what has had its time. */
export const cleanUpIdentity = (): JobHandler => ({
  every: 600_000,
  async run(tx) {
    // Counting starts from the later of ends_at and now, so a row in the past means the same as no
    // row.
    await tx`delete from identity.attempts where ends_at < now()`;
    await tx`delete from identity.codes where expires_at < now() - interval '1 day'`;
    await tx`delete from identity.sessions where expires_at < now()`;
    await tx`delete from identity.registrations where created_at < now() - interval '7 days'`;
  },
});
