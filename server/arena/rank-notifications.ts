import { toPersianDigits } from '#contract/rules/digits';
import { nextTehranHour } from '#contract/rules/tehran-day';
import type { JobHandler } from '../core/jobs';
import type { Context } from '../subsystem';
import { notify } from '../notifications/notify';
import { daysOf, listOwnRanks } from '../study/standings';

const EVENING = 19;
/** Further down the ranks change all the time and mean little. */
const FIRST_RANKS = 100;

/** In the evening, tells those at the head of the week's board how far they have moved since the day before. */
export const notifyOfRanks = ({ now, config }: Context): JobHandler => ({
  every: moment => nextTehranHour(moment, EVENING),
  async run(tx) {
    if (config.current.features.leaderboard === false) return;
    const { from: week } = daysOf('week', now());
    const standings = await listOwnRanks(tx, 'week', FIRST_RANKS, now());
    const before = await tx<{ userId: string; rank: number }[]>`
      select user_id, rank from arena.evening_ranks where week = ${week}`;
    const known = new Map(before.map(({ userId, rank }) => [userId, rank]));
    await tx`delete from arena.evening_ranks`;
    if (standings.length === 0) return;
    await tx`insert into arena.evening_ranks ${tx(standings.map(({ userId, rank }) => ({ userId, week, rank })))}`;
    for (const { userId, rank } of standings) {
      const steps = (known.get(userId) ?? rank) - rank;
      if (steps === 0) continue;
      const way = steps > 0 ? 'بالاتر' : 'پایین‌تر';
      await notify(tx, userId, {
        type: 'leaderboard.rank',
        title: `رتبه‌ات در این هفته ${toPersianDigits(rank)} شد`,
        body: `${toPersianDigits(Math.abs(steps))} پله ${way} از دیروز`,
        actionUrl: '/leaderboard',
      });
    }
  },
});
