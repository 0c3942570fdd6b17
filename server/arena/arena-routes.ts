/*
 * Connects the addresses of the leaderboard and of battles with the functions that do the work,
 * and hands them the database, the user and the present time. A hook runs before these routes and
 * refuses with 403 while the leaderboard is switched off, which stops battles too.
 */
import {
  type ArenaEndpoints,
  ChallengeAddress,
  ChallengeAnswer,
  ChallengeRequest,
  LeaderboardQuery,
  RoomRanksQuery,
} from '#contract/arena';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { perUser } from '../core/per-user';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { challenge, findBattleProgress, listBattles, respond } from './battles';
import { findMyRank, findWindow, listRoomRanks } from './boards';

export function arenaRoutes(api: Api, { sql, config, now }: Context) {
  api.addHook('onRequest', async () => {
    // Looked up at each request, so the switch works without a restart. A configuration that lacks
    // it leaves the leaderboard on.
    if (config.current.features.leaderboard === false) {
      throw new Refusal(403, 'Leaderboard.SwitchedOff', 'میدان رقابت فعلاً خاموش است.');
    }
  });
  const serve = endpoints<ArenaEndpoints>(api);
  const params = ChallengeAddress;

  serve('GET /leaderboard/users/window', { query: LeaderboardQuery }, ({ userId, query }) =>
    findWindow(sql, userId, query, now()),
  );
  serve('GET /leaderboard/rooms', { query: RoomRanksQuery }, ({ query }) => listRoomRanks(sql, query, now()));
  serve('GET /leaderboard/my-rank', {}, ({ userId }) => findMyRank(sql, userId, now()));

  serve('GET /challenges/mine', {}, ({ userId }) => listBattles(sql, userId));
  serve('GET /challenges/:id/progress', { params }, ({ userId, params }) =>
    findBattleProgress(sql, { userId, id: params.id }, now()),
  );
  serve('POST /challenges', { body: ChallengeRequest, once: true, ...perUser(30) }, ({ userId, body }) =>
    challenge(sql, userId, body, now()),
  );
  // `respond` looks for a battle with this id in which this user is the invited one, so others get
  // 404.
  serve('PUT /challenges/:id/respond', { params, body: ChallengeAnswer }, ({ userId, params, body }) =>
    respond(sql, { userId, id: params.id }, body.accept, now()),
  );
}
