import type { JobHandler } from './jobs';
import { LIFETIME_SECONDS } from './tokens';

/** Of each table at a time: after an outage, so much is due at once that no statement could take it all away. */
const BATCH = 20_000;

/** Removes the events that every process has fetched, the revocations of tokens that have expired, and old answers. */
export const cleanUpCore = ({ now }: { now(): Date }): JobHandler => ({
  every: 60_000,
  async run(tx) {
    const events = await tx`
      delete from events where id in (
        select id from events where made_at < now() - interval '5 minutes' order by id limit ${BATCH})`;
    const answers = await tx`
      delete from answered where (user_id, key) in (
        select user_id, key from answered
        where made_at < now() - interval '1 day' order by made_at limit ${BATCH})`;
    await tx`delete from revocations where issued_until < now() - ${LIFETIME_SECONDS} * interval '1 second'`;
    return events.count === BATCH || answers.count === BATCH ? now() : undefined;
  },
});
