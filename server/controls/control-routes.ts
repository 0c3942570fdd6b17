/*
 * Registers routes through which a test changes a running server: its settings, season, sessions,
 * notifications and disturbances, and reads the text messages it sent. A hook turns away other
 * machines before any handler runs. Routes about a person take a phone number, which is first
 * turned into a user id.
 */
import { Disturbance, Feature, Happening, Maintenance, Revocation, SeasonChoice } from '#contract/controls';
import type { Api } from '../core/api';
import { Refusal } from '../core/refusal';
import type { Context } from '../core/subsystem';
import { closeSessionsOf, revokeAccessTokensOf } from '../identity/sessions';
import { SmsOutbox } from '../identity/sms';
import { findAccount } from '../identity/users';
import { notify } from '../notifications/notify';
import { chooseSeason } from '../season/seasons';
import type { Disturbances } from './disturbances';

/**
 * Covers the IPv4 loopback range, the IPv6 loopback address, and the IPv4 range as a socket for
 * both protocols reports it.
 */
const LOOPBACK = /^(127\.|::1$|::ffff:127\.)/;

/** Lets browser tests do to the server what life does. Only there when a setting says so, and only for this machine. */
export function controlRoutes(
  api: Api,
  { config, sql, dataFolder, now }: Context,
  disturbances: Disturbances,
) {
  api.addHook('onRequest', async ({ ip }) => {
    if (!LOOPBACK.test(ip)) throw new Refusal(404, 'System.NotFound', 'پیدا نشد.');
  });
  // Without `open`, a request that brings no token would get a 401 before its handler.
  const open = { open: true, duringMaintenance: true };

  api.post('/maintenance', { config: open, schema: { body: Maintenance } }, ({ body }) =>
    config.setMaintenance(body.enabled, body.message),
  );
  api.post('/feature', { config: open, schema: { body: Feature } }, ({ body }) =>
    config.setFeature(body.name, body.enabled),
  );
  // `after` is in milliseconds from the server's own time: 60000 at 12:00 hands 12:01 to
  // `chooseSeason`.
  api.post('/season', { config: open, schema: { body: SeasonChoice } }, ({ body: { theme, after } }) =>
    chooseSeason(sql, theme, new Date(now().getTime() + after)),
  );
  const userOf = async (phone: string) => {
    const account = await findAccount(sql, phone);
    if (!account) throw new Refusal(404, 'System.NotFound', 'پیدا نشد.');
    return account.id;
  };
  // The phone is looked up before the chosen function is called, so an unknown one ends in a 404
  // and revokes nothing.
  api.post('/revoke', { config: open, schema: { body: Revocation } }, async ({ body }) =>
    (body.what === 'session' ? closeSessionsOf : revokeAccessTokensOf)(sql, await userOf(body.phone)),
  );
  api.post('/notify', { config: open, schema: { body: Happening } }, async ({ body: { phone, ...news } }) =>
    notify(sql, await userOf(phone), news),
  );
  api.get<{ Params: { phone: string } }>('/sms/:phone', { config: open }, ({ params }) =>
    new SmsOutbox(dataFolder).read(params.phone),
  );
  api.post('/disturb', { config: open, schema: { body: Disturbance } }, async request =>
    disturbances.add(request.body, request),
  );
}
