/*
 * Serves registration, sign-in by password or code, password reset, renewal of sessions and
 * logout. Routes that test a password or code count the attempt first, then test it, and take the
 * count back if it was right. Login and verification end in signIn, which replaces the sessions in
 * the browser's cookies; renewal joins them in begin, which builds the answer. Clients that want
 * cookies get receipts and refresh tokens that way, and others get them in the body.
 */
import cookie from '@fastify/cookie';
import type { FastifyReply, FastifyRequest } from 'fastify';
import {
  CodeEntry,
  CodeRequest,
  Credentials,
  type IdentityEndpoints,
  LogoutRequest,
  PasswordReset,
  RefreshRequest,
  Registration,
  type RegistrationReceipt,
  type SessionPayload,
  UsernameChoice,
  Verification,
} from '#contract/identity';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { Refusal } from '../core/refusal';
import { ownLine } from '../core/request-line';
import type { Context } from '../subsystem';
import { AccessTokens } from '../core/tokens';
import { type Attempt, Attempts, TooManyAttempts } from './attempts';
import { codeMessage } from './code-message';
import { codeExpired, Codes } from './codes';
import { KnownDevices } from './known-device';
import { hashPassword, isPassword } from './passwords';
import { dropReceipt, keepReceipt, readReceipt } from './receipt-cookie';
import { findRegistration, openAccount, register } from './registrations';
import { dropCookies, keepInCookie, readCookies, wantsCookie } from './session-cookies';
import { closeSession, closeSessionsOf, openSession, type SignedInDevice, renewSession } from './sessions';
import { findAccount, findUser, refuseClosedAccount, setPassword, setUsername } from './users';

const config = { open: true };
/** Hashing a password takes as long as a dozen other requests, and a whole school may register at once. */
const withPassword = { open: true, line: ownLine({ running: 3, open: 1000 }) };
/** They wait for the SMS service. */
const withMessage = { open: true, line: ownLine({ running: 50, open: 1000 }) };

export function identityRoutes(
  api: Api,
  { sql, tokenSecret, config: live, sms, smsPerHour, webUrl }: Context,
) {
  void api.register(cookie);
  const serve = endpoints<IdentityEndpoints>(api);
  const tokens = new AccessTokens(tokenSecret);
  const codes = new Codes(sql, tokenSecret);
  const attempts = new Attempts(sql, smsPerHour);
  const devices = new KnownDevices(tokenSecret);
  // The device is left out unless it is known for this number. Its presence decides which limits
  // apply: with one, only the device limit; without, all the others of that kind.
  const attemptOf = (request: FastifyRequest, phone: string) => {
    const device = devices.read(request, phone);
    return { phone, address: request.ip, ...(device && { device }) };
  };

  serve('GET /identity/me', {}, ({ userId }) => findUser(sql, userId));
  serve('POST /identity/username', { body: UsernameChoice }, ({ userId, body }) =>
    setUsername(sql, userId, body.username),
  );

  serve('POST /identity/register', { config: withPassword, body: Registration }, async (request, reply) => {
    const { body, ip } = request;
    if (!live.current.registrationOpen) {
      throw new Refusal(403, 'Identity.RegistrationClosed', 'ثبت‌نام فعلاً بسته است.');
    }
    // Counted without a device on purpose: registering has no device limit, so an attempt that
    // named one would meet no limit at all.
    await attempts.count('register', { phone: body.phone, address: ip });
    const receipt = await register(sql, body, ip);
    if (!wantsCookie(request)) return { receipt } satisfies RegistrationReceipt;
    keepReceipt(reply, receipt);
    return null;
  });

  serve('POST /identity/login', { config: withPassword, body: Credentials }, async (request, reply) => {
    const { body, ip } = request;
    const attempt = attemptOf(request, body.phone);
    await attempts.count('password', attempt);
    const account = await findAccount(sql, body.phone);
    // Someone who registered but never confirmed the number has a password here and no account
    // yet.
    const registration = account
      ? undefined
      : await findRegistration(sql, { phone: body.phone, receipt: readReceipt(request) });
    // With neither an account nor a registration this is undefined, and the refusal below is the
    // same as for a wrong password.
    const passwordHash = (account ?? registration)?.passwordHash;
    if (!(await isPassword({ password: body.password, passwordHash, address: ip }))) {
      throw new Refusal(401, 'Identity.WrongPassword', 'شماره موبایل یا رمز عبور درست نیست.');
    }
    // A right password costs nothing, even if the account can't be entered. On a known device, 10
    // in 10 minutes means each count moves ends_at on by 60 seconds, and this moves it back by 60.
    await attempts.uncount('password', attempt);
    if (!account) {
      // The registration's id serves as its receipt, so that a later verification from this
      // browser can open the account with it.
      if (wantsCookie(request)) keepReceipt(reply, registration!.id);
      throw new Refusal(403, 'Identity.PhoneNotVerified', 'شماره موبایل شما هنوز تأیید نشده است.');
    }
    // Comes after the password, so only someone who knows it hears about the account's status.
    refuseClosedAccount(account.status);
    return signIn(request, reply, account.id);
  });

  const sending = new Map<string, Promise<void>>();
  serve('POST /identity/otp/send', { config: withMessage, body: CodeRequest }, request => {
    const { body, newId } = request;
    // A repeat that comes while the service still takes its time hears what becomes of the first try.
    const key = `${newId} ${body.phone} ${body.purpose}`;
    const sent =
      sending.get(key) ??
      sendCode(body, attemptOf(request, body.phone), newId).finally(() => sending.delete(key));
    // The finally callback never runs synchronously, so its delete can't come before this set and
    // leave a finished try in the map.
    sending.set(key, sent);
    return sent;
  });
  async function sendCode(body: CodeRequest, attempt: Attempt, requestId: string) {
    const { phone, purpose } = body;
    try {
      await attempts.count('send', attempt);
    } catch (refusal) {
      // Others have asked for codes for this number. The last one is on the student's phone, and still good.
      const isOthers = refusal instanceof TooManyAttempts && refusal.per === 'number';
      // Asked without a device, as only attempts without one meet the limit per number, and those
      // share one code.
      if (isOthers && (await codes.isOpen(body))) return;
      throw refusal;
    }
    // Only the answer was lost, and another code would end the one on its way.
    if (await codes.isOpen(body, { device: attempt.device, requestId })) {
      // No message goes out for this repeat, so it gives back what it counted above.
      return attempts.uncount('send', attempt);
    }
    // A number with a registration but no account is both new and known: it gets its code, but its
    // messages also count among the newcomers'.
    const isNew = !(await findAccount(sql, phone));
    const isKnown = !isNew || (await findRegistration(sql, { phone }));
    if (!isKnown && purpose === 'Login') {
      throw new Refusal(404, 'Identity.PhoneNotRegistered', 'این شماره هنوز ثبت‌نام نکرده است.');
    }
    // Whoever resets a password learns nothing about who is registered.
    const message = { ...attempt, isNew };
    // This limit is about messages sent, and doesn't depend on the device. With smsPerHour at 100,
    // at once there may be 25 from one network, 38 to numbers without an account and 50 in all.
    await attempts.count('message', message);
    const uncount = () => attempts.uncount('message', message);
    try {
      const code = await codes.create(body, { device: attempt.device, requestId });
      // The code is created even though nobody receives it, so a guess at it is answered as wrong,
      // like a guess for a registered number. No message was sent, so its count is returned.
      if (!isKnown) return await uncount();
      await sms.send({ phone, text: codeMessage(code, purpose, webUrl) });
    } catch (failure) {
      // Otherwise a retry with the same request id would find this code open and report success,
      // though no message ever left.
      await codes.forgetRequest(body, requestId);
      await uncount();
      throw failure;
    }
  }
  serve('POST /identity/otp/verify', { config, body: Verification }, async (request, reply) => {
    const { body } = request;
    const attempt = attemptOf(request, body.phone);
    await attempts.count('code', attempt);
    await codes.take(body, { purpose: 'Login', device: attempt.device, requestId: request.newId });
    await attempts.uncount('code', attempt);
    // Browsers bring the receipt in a cookie, other clients in the body.
    const receipt = readReceipt(request) ?? body.receipt;
    // The code has proved the number, so a waiting registration can become an account now.
    const account =
      (await findAccount(sql, body.phone)) ?? (await openAccount(sql, { phone: body.phone, receipt }));
    if (!account) throw codeExpired();
    refuseClosedAccount(account.status);
    dropReceipt(request, reply);
    return signIn(request, reply, account.id);
  });

  serve('POST /identity/otp/check', { config, body: CodeEntry }, async request => {
    const { body } = request;
    const attempt = attemptOf(request, body.phone);
    await attempts.count('code', attempt);
    // Only checks the code and extends its time; the password reset that follows has to send it
    // again, and uses it up there.
    await codes.check(body, 'ResetPassword', attempt.device);
    await attempts.uncount('code', attempt);
  });

  serve('POST /identity/forgot-password', { config: withPassword, body: PasswordReset }, async request => {
    const { body, ip, sessionId, newId } = request;
    const attempt = attemptOf(request, body.phone);
    await attempts.count('code', attempt);
    // Comes before the hashing, so a wrong code doesn't cost a slow hash.
    await codes.take(body, { purpose: 'ResetPassword', device: attempt.device, requestId: newId });
    await attempts.uncount('code', attempt);
    // No receipt is passed: the new password replaces whatever was registered.
    const account = (await findAccount(sql, body.phone)) ?? (await openAccount(sql, { phone: body.phone }));
    if (!account) throw codeExpired();
    // Done before the transaction begins, so that no connection is held while the hash is
    // computed.
    const passwordHash = await hashPassword({ password: body.newPassword, address: ip });
    // Both or neither: a new password must not be kept while the old sessions stay open. The
    // session that asked, if there is one, is spared.
    await sql.begin(async tx => {
      await setPassword(tx, account.id, passwordHash);
      await closeSessionsOf(tx, account.id, { except: sessionId });
    });
    // Earlier failures would otherwise still hold back the new password. This clears the counts
    // for the number, its networks and its devices, but not the limit of a network as a whole.
    await attempts.forget('password', body.phone);
  });

  serve('POST /identity/refresh', { config, body: RefreshRequest }, async (request, reply) => {
    const given = [request.body?.token, ...(wantsCookie(request) ? readCookies(request) : [])];
    // The first token that can be renewed wins, the one in the body before the cookies; empty ones
    // are skipped.
    for (const token of given) {
      const session = token && (await renewSession(sql, { key: tokenSecret, refreshToken: token }));
      if (session) return begin(request, reply, session);
    }
    // Every page asks once. Of a visitor, who has nothing to renew, browsers would log a 401 as an error.
    const isVisitor = wantsCookie(request) && !given.some(Boolean);
    throw new Refusal(
      isVisitor ? 200 : 401,
      'Identity.SessionExpired',
      'ورود قبلی شما تمام شده است. دوباره وارد شوید.',
    );
  });

  serve('POST /identity/logout', { config, body: LogoutRequest }, async (request, reply) => {
    const kept = readCookies(request);
    // Closes the sessions of all cookies and of the body, as a client may hold more than one
    // token.
    for (const token of [...kept, request.body?.refreshToken]) {
      if (token) await closeSession(sql, { key: tokenSecret, refreshToken: token });
    }
    dropCookies(reply, kept);
    // Unless asked to forget it, the browser stays a known device after logout, with its own
    // limits and codes.
    if (request.body?.forgetDevice) devices.forgetAll(request, reply);
  });

  async function signIn(request: FastifyRequest, reply: FastifyReply, userId: string) {
    const replaced = wantsCookie(request) ? readCookies(request) : [];
    for (const token of replaced) await closeSession(sql, { key: tokenSecret, refreshToken: token });
    // Old cookies are dropped before begin sets the new one on the same reply.
    dropCookies(reply, replaced);
    return begin(request, reply, await openSession(sql, { key: tokenSecret, userId }));
  }

  // The refresh token is split off here, so that the access token is made from the rest of the
  // session only.
  async function begin(
    request: FastifyRequest,
    reply: FastifyReply,
    { refreshToken, ...holder }: SignedInDevice,
  ): Promise<SessionPayload> {
    const session = { accessToken: tokens.create(holder), user: await findUser(sql, holder.userId) };
    if (!wantsCookie(request)) return { ...session, refreshToken };
    keepInCookie(reply, refreshToken);
    // From now on attemptOf finds a device for this number in this browser.
    devices.remember(request, reply, session.user.phone);
    return session;
  }
}
