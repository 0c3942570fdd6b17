/*
 * Puts the invite functions behind HTTP. The handlers take the user and the parsed input, add
 * `sql`, `webUrl` or the current time from the context, and leave the rules to the imported
 * functions, whose `Refusal` ends a request. Invites become active without a request of their own,
 * through a listener on study that lasts until the API closes.
 */
import * as z from 'zod';
import {
  CardQuery,
  InviteCode,
  InviteesQuery,
  QrQuery,
  RedeemRequest,
  type ReferralEndpoints,
} from '#contract/referral';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { whenStudied } from '../study/ledger';
import { codeOf, findInviter } from './codes';
import { qrPicture } from './qr-picture';
import { activateInvite, describeForCard, linkOf, listInvitees, redeem, summarize } from './invites';

const params = z.object({ code: InviteCode });
/** Enough for a school behind one address, and too few to find codes by trying. */
const rateLimit = { max: 300, timeWindow: 600_000 };

export function referralRoutes(api: Api, { sql, webUrl, now }: Context) {
  const serve = endpoints<ReferralEndpoints>(api);
  // `now` is called anew at each study, so `activated_at` holds that moment and not the one when
  // the routes were registered.
  const stop = whenStudied((sql, userId) => activateInvite(sql, userId, now()));
  api.addHook('onClose', async () => stop());

  serve('GET /referral/me', {}, ({ userId }) => summarize(sql, userId, webUrl));
  serve('GET /referral/code/:code', { config: { open: true, rateLimit }, params }, async ({ params }) => {
    const inviter = await findInviter(sql, params.code);
    if (!inviter) throw new Refusal(404, 'Referral.CodeNotFound', 'این کد دعوت پیدا نشد.');
    // The handler asks for no user, so it gives out the first name but not the inviter's `userId`.
    return { code: inviter.code, inviterFirstName: inviter.firstName };
  });
  serve('GET /referral/invitees', { query: InviteesQuery }, ({ userId, query }) =>
    listInvitees(sql, userId, query.limit),
  );
  serve('POST /referral/redeem', { body: RedeemRequest, once: true }, ({ userId, body }) =>
    redeem(sql, userId, body, now()),
  );

  serve('GET /referral/card-data', { query: CardQuery }, ({ userId, query }) =>
    describeForCard(sql, userId, query, { webUrl, now: now() }),
  );
  api.get('/referral/qr', { schema: { querystring: QrQuery } }, async ({ userId, query }, reply) => {
    void reply.type('image/png');
    // `codeOf` makes the code if there is none yet, so the picture works before the summary was
    // ever read.
    const link = linkOf(webUrl, await codeOf(sql, userId));
    return qrPicture(link, query.size);
  });
}
