/*
 * Drives the identity API end to end: tests start a server, send it requests as one or more
 * devices, and compare the answers, cookies, messages and database rows. A device is a set of
 * fixed headers plus helpers, and it stores nothing between calls, so tokens and cookies from one
 * answer must be passed on by hand. Codes are read back from the messages the server sent, which
 * ties each sign-up to the order register, ask for a code, verify. Where a change reaches the
 * server with a delay, the check is polled; where time has to pass, SQL moves the stored times
 * instead of waiting.
 */
import { randomUUID } from 'node:crypto';
import { statSync } from 'node:fs';
import { createServer as createHttpServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { RegistrationReceipt, SessionPayload } from '#contract/identity';
import { createDatabase, startServer } from '../test/server';
import { SmsGateway } from './sms-gateway';

const phone = '09121234567';
const password = 'correct horse 1';
/**
 * The spaces around the first name are deliberate: the first test expects it back trimmed, also
 * inside the full name.
 */
const sara = { phone, password, firstName: ' سارا ', lastName: 'کریمی' };

type Server = Awaited<ReturnType<typeof startServer>>;

/** The requests to /identity of one app on one device, which keeps its own tokens. */
function device({ send, readSms }: Server, headers: Record<string, string> = {}) {
  const post = <T = SessionPayload>(path: string, body: object = {}) =>
    send<T>('POST', `/identity/${path}`, { headers, body });
  // Takes the last six characters of the newest message, which works because its text ends in "#"
  // and the code. With no message to the number it throws, as the "!" checks nothing at run time.
  const readCode = async () => (await readSms(phone)).at(-1)!.text.slice(-6);
  // The result is the code just asked for only if a message really went out. Some requests are
  // answered with 200 and send nothing, and then this returns an older code or throws.
  const askCode = async (purpose = 'Login') => {
    expect(await post('otp/send', { phone, purpose })).toMatchObject({ status: 200 });
    return readCode();
  };
  return {
    post,
    readCode,
    askCode,
    // The receipt from the registration is spread into the verification, so that the code opens
    // this very registration. It always uses Sara's number, so a test that needs two users takes
    // the sign-up of the server instead.
    signUp: async () => {
      const { data } = await post<RegistrationReceipt>('register', sara);
      return (await post('otp/verify', { phone, code: await askCode(), ...data })).data!;
    },
    // Takes the session as an argument, so that one device can present the token of another, even
    // to a second server. The headers of the device are not sent along.
    me: ({ accessToken }: SessionPayload) =>
      send('GET', '/identity/me', { headers: { authorization: `Bearer ${accessToken}` } }),
  };
}

test('an account opens with the code sent to its number, and from then on with its password', async () => {
  const { post, askCode } = device(await startServer());
  const login = (given: string, typed = phone) => post('login', { phone: typed, password: given });

  const registered = await post<RegistrationReceipt>('register', sara);
  // The password is judged before the state of the number: a wrong one gets WrongPassword, and the
  // right one alone learns that the number is still unverified.
  expect(await login('somebody else 1')).toMatchObject({ errorCode: 'Identity.WrongPassword' });
  expect(await login(password)).toMatchObject({ status: 403, errorCode: 'Identity.PhoneNotVerified' });

  const { data } = await post('otp/verify', { phone, code: await askCode(), ...registered.data });
  expect(data?.user).toMatchObject({
    firstName: 'سارا',
    fullName: 'سارا کریمی',
    phone,
    status: 1,
    handle: null,
    grade: null,
    createdAt: expect.stringMatching(/^20/) as string,
  });
  expect(JSON.stringify(data)).not.toMatch(/passwordHash|argon/);
  // The same number with Persian digits, spaces and the country code: +98 912 123 4567 has to come
  // out as 09121234567.
  expect(await login(password, '+۹۸ ۹۱۲ ۱۲۳ ۴۵۶۷')).toMatchObject({ status: 200 });
  expect(await post('register', sara)).toMatchObject({ errorCode: 'Identity.PhoneAlreadyRegistered' });
});

const stranger = { ...sara, firstName: 'غریبه', password: 'a trap for Sara 1' };

// The outer array of each row is the argument list, so the first row calls the test with order =
// ['stranger', 'owner'].
test.each([[['stranger', 'owner']], [['owner', 'stranger']], [['stranger']]])(
  'the password of a stranger never gets into an account: registered by %j',
  async order => {
    const { post, askCode } = device(await startServer());
    const login = async (given: string) => (await post('login', { phone, password: given })).status;
    // Stays null when the owner did not register. Spreading null adds nothing, so the verification
    // then goes out without a receipt.
    let own: RegistrationReceipt | null = null;
    for (const who of order) {
      if (who === 'stranger') await post('register', stranger);
      else own = (await post<RegistrationReceipt>('register', sara)).data;
    }
    const { data } = await post('otp/verify', { phone, code: await askCode(), ...own });
    expect(await login(stranger.password)).toBe(401);
    // With her receipt Sara gets her own name and password, whoever registered last. Without one
    // the account opens under the stranger's name, but neither password works, so whoever holds
    // the phone has not inherited a password that somebody else knows.
    expect([data?.user.firstName, await login(password)]).toEqual(own ? ['سارا', 200] : ['غریبه', 401]);
  },
);

test('browsers show by a cookie who registered, also when they come back later', async () => {
  const server = await startServer();
  const browser = (cookie = '') => device(server, { 'x-auth-mode': 'cookie', cookie });
  // Cuts "name=value; Path=..." at the first semicolon, which leaves what a browser would send
  // back. It throws if the answer sets no cookie.
  const cookieOf = ({ headers }: { headers: Headers }) => headers.getSetCookie()[0]!.split(';')[0]!;

  const registered = await browser().post('register', sara);
  // In cookie mode the receipt travels in the cookie, so the body has nothing to hand over.
  expect(registered.data).toBeNull();
  expect(registered.headers.getSetCookie()[0]).toMatch(/; HttpOnly; SameSite=Strict/);
  // This later registration of the same number comes without the cookie. It makes the steps below
  // depend on the receipt, as the newest registration is now the wrong one.
  await device(server).post('register', stranger);

  const first = browser(cookieOf(registered));
  // A browser that comes back gets a cookie from this answer too, and the verification below
  // relies on that one rather than on the first.
  const returned = await first.post('login', sara);
  expect(returned).toMatchObject({ errorCode: 'Identity.PhoneNotVerified' });
  const { headers } = await browser(cookieOf(returned)).post('otp/verify', {
    phone,
    code: await first.askCode(),
  });
  expect(headers.getSetCookie()[0]).toMatch(/^registration=;/);
  expect(await first.post('login', sara)).toMatchObject({ status: 200 });
});

test('names the wrong fields of a registration, and takes none while it is closed', async () => {
  const server = await startServer();
  const { post } = device(server);
  const { errors } = await post('register', {
    firstName: 'س',
    lastName: 'R2D2',
    phone: '0912',
    password: 'کوتاه',
  });
  // One answer lists all four faults, so the student need not correct them one at a time.
  expect(errors?.map(({ field }) => field)).toEqual(['firstName', 'lastName', 'phone', 'password']);

  await server.sql`update app.config set registration_open = false`;
  // The server may notice the changed setting a little later. Repeating is harmless: an attempt
  // that still gets through leaves an unverified registration, which does not block another for
  // the same number.
  await vi.waitFor(async () =>
    expect(await post('register', sara)).toMatchObject({ errorCode: 'Identity.RegistrationClosed' }),
  );
});

test('a code is good once, for its purpose, for a short time and for few guesses', async () => {
  const server = await startServer();
  const { post, askCode, signUp } = device(server);
  await signUp();
  const verify = async (code: string) => (await post('otp/verify', { phone, code })).errorCode;
  // Gives a code that surely differs from the real one: 000000 becomes 000001, and anything else
  // becomes 000000.
  const wrong = (code: string) => (code === '000000' ? '000001' : '000000');

  const old = await askCode();
  const code = await askCode();
  // Two random codes can be equal by chance. Without this condition the old one would then pass
  // and use up the new one.
  if (old !== code) expect(await verify(old)).toBe('Identity.WrongCode');
  // The code was asked for to sign in, and this check does not accept it for that purpose. The
  // refusal leaves it usable, as one of the two requests below still succeeds with it.
  expect(await post('otp/check', { phone, code })).toMatchObject({ errorCode: 'Identity.CodeExpired' });
  const both = await Promise.all([verify(code), verify(code)]);
  // Either request may win, so both lists are sorted before they are compared. A success has null
  // as its error code.
  expect(both.sort()).toEqual(['Identity.CodeExpired', null].sort());

  const late = await askCode();
  await server.sql`update identity.codes set expires_at = now()`;
  expect(await post('otp/verify', { phone, code: late })).toMatchObject({
    status: 400,
    message: expect.stringContaining('منقضی') as string,
  });

  const guessed = await askCode();
  // Four wrong guesses are simply wrong and the fifth locks the code. From then on even the right
  // one is refused.
  for (let i = 0; i < 4; i++) expect(await verify(wrong(guessed))).toBe('Identity.WrongCode');
  expect(await verify(wrong(guessed))).toBe('Identity.CodeLocked');
  expect(await post('otp/verify', { phone, code: guessed })).toMatchObject({
    message: expect.stringContaining('تلاش‌های ناموفق') as string,
  });
});

test('a code works again for the same request only, as its answer may have been lost', async () => {
  const server = await startServer();
  const { askCode, signUp } = device(server);
  await signUp();
  const code = await askCode();
  const send = (key: string, path: string, more = {}) =>
    device(server, { 'idempotency-key': key }).post(path, { phone, code, ...more });
  const [own, other] = [randomUUID(), randomUUID()];
  // Two requests with one key overlap, and both must succeed although the code is good once. The
  // key marks them as the same request; a different key gets CodeExpired below.
  const atOnce = await Promise.all([send(own, 'otp/verify'), send(own, 'otp/verify')]);
  expect(atOnce.map(({ status }) => status)).toEqual([200, 200]);
  expect(await send(own, 'otp/verify')).toMatchObject({ status: 200, data: { user: { phone } } });
  expect(await send(other, 'otp/verify')).toMatchObject({ errorCode: 'Identity.CodeExpired' });
  expect(await device(server).askCode()).not.toBe(code);
  // The repeat is honoured only until a newer code exists. After that the old code counts as a
  // wrong guess, even under its own key.
  expect(await send(own, 'otp/verify')).toMatchObject({ errorCode: 'Identity.WrongCode' });
});

test('codes stand in the outbox, for its owner only, and nowhere else', async () => {
  // Set before the server starts, so that output during its start is caught as well.
  const log = vi.spyOn(console, 'log');
  const server = await startServer();
  const { askCode, signUp } = device(server);
  await signUp();
  const code = await askCode();
  const [sms] = (await server.readSms(phone)).slice(-1);
  // The last line has the form by which browsers recognise a one-time code for a host and offer to
  // fill it in.
  expect(sms?.text.split('\n').at(-1)).toBe(`@localhost #${code}`);
  // The mask drops the bits for the file type: 0o100600 & 0o777 leaves 0o600, which lets the owner
  // read and write and nobody else do anything.
  expect(statSync(server.outbox).mode & 0o777).toBe(0o600);
  expect(JSON.stringify(await server.sql`select * from identity.codes`)).not.toContain(code);
  expect(log).not.toHaveBeenCalled();
});

test('a new password signs everybody out, at once and on every server', async () => {
  const database = await createDatabase();
  // Both servers work on one database, so a session opened at the first is known to the second.
  // The 200 below proves that, so the later 401 can only come from the reset.
  const [first, second] = [device(await startServer(database)), device(await startServer(database))];
  const session = await first.signUp();
  expect(await second.me(session)).toMatchObject({ status: 200 });

  const reset = { phone, code: await first.askCode('ResetPassword'), newPassword: 'another horse 2' };
  // Checking a code for a reset does not spend it. The reset does, which is why the same body
  // fails the second time.
  expect(await first.post('otp/check', reset)).toMatchObject({ status: 200 });
  expect(await first.post('forgot-password', reset)).toMatchObject({ status: 200 });
  expect(await first.post('forgot-password', reset)).toMatchObject({ errorCode: 'Identity.CodeExpired' });
  // The second server did not handle the reset itself and may learn of it a moment later, hence
  // the polling.
  await vi.waitFor(async () => expect(await second.me(session)).toMatchObject({ status: 401 }));
  expect(await first.post('refresh', { token: session.refreshToken })).toMatchObject({ status: 401 });
  expect(await first.post('login', { phone, password })).toMatchObject({ status: 401 });
  expect(await first.post('login', { phone, password: reset.newPassword })).toMatchObject({ status: 200 });
});

test('a new password asked for while signed in leaves that session alone', async () => {
  const server = await startServer();
  const phoneOfSara = device(server);
  const { accessToken, refreshToken } = await phoneOfSara.signUp();
  const { data: elsewhere } = await phoneOfSara.post('login', { phone, password });
  const reset = { phone, code: await phoneOfSara.askCode('ResetPassword'), newPassword: 'another horse 2' };
  // The access token in the header tells the server which session to spare. The session opened by
  // the extra login is ended by the same reset.
  const signedIn = device(server, { authorization: `Bearer ${accessToken}` });
  expect(await signedIn.post('forgot-password', reset)).toMatchObject({ status: 200 });
  expect(await phoneOfSara.post('refresh', { token: refreshToken })).toMatchObject({ status: 200 });
  expect(await phoneOfSara.post('refresh', { token: elsewhere!.refreshToken })).toMatchObject({
    status: 401,
  });
});

test('tells who has an account only where a student needs to know', async () => {
  const server = await startServer();
  const { post } = device(server);
  expect(await post('otp/send', { phone })).toMatchObject({ errorCode: 'Identity.PhoneNotRegistered' });
  // For a reset the answer is the same 200 as for a real account, and the empty list of messages
  // shows that nothing was sent. A code for signing in does say that the number is unknown.
  expect(await post('otp/send', { phone, purpose: 'ResetPassword' })).toMatchObject({ status: 200 });
  expect(await server.readSms(phone)).toEqual([]);
  expect(await post('otp/check', { phone, code: '000000' })).toMatchObject({ status: 400 });
});

test('slows down guesses for one number, not for a whole school', async () => {
  const { post } = device(await startServer());
  const guess = (number: string) => post('login', { phone: number, password: 'a wrong one' });
  const answers = await Promise.all(Array.from({ length: 12 }, () => guess(phone)));
  // Ten of the twelve guesses are judged and two are turned away, even though all arrive together.
  // The count belongs to the number: another one from the same address still gets an ordinary 401
  // below.
  expect(answers.filter(({ status }) => status === 429)).toHaveLength(2);
  const { status, headers, message } = await guess(phone);
  expect(status).toBe(429);
  expect(Number(headers.get('retry-after'))).toBeLessThanOrEqual(60);
  expect(message).toContain('۱ دقیقه دیگر دوباره امتحان کنید یا با پیامک وارد شوید');
  expect(await guess('09127654321')).toMatchObject({ status: 401 });
});

test('a new password ends the lock on wrong ones', async () => {
  const { post, askCode, signUp } = device(await startServer());
  await signUp();
  // One more than the ten wrong guesses a number gets, so even the right password is refused until
  // the reset clears the count.
  for (let i = 0; i < 11; i++) await post('login', { phone, password: 'a wrong one' });
  expect(await post('login', sara)).toMatchObject({ status: 429 });
  const reset = { phone, code: await askCode('ResetPassword'), newPassword: 'another horse 2' };
  expect(await post('forgot-password', reset)).toMatchObject({ status: 200 });
  expect(await post('login', { phone, password: reset.newPassword })).toMatchObject({ status: 200 });
});

/** The address of so many different connections. */
const from = (network: number) => ({ 'x-forwarded-for': `203.0.113.${network}` });

test('sends few codes to a number for one IPv6 connection', async () => {
  const server = await startServer();
  await device(server).post('register', sara);
  const send = async (address: string) =>
    (await device(server, { 'x-forwarded-for': address }).post('otp/send', { phone })).status;
  // The addresses differ only in their last group and share one allowance: five codes, then 429
  // for ::99. The address in 2001:db8:1:: belongs to another network and starts afresh.
  for (let i = 0; i < 5; i++) expect(await send(`2001:db8::${i}`)).toBe(200);
  expect(await send('2001:db8::99')).toBe(429);
  expect(await send('2001:db8:1::1')).toBe(200);
});

test('only messages that are sent use up those of an hour, and neither a network nor new numbers take them all', async () => {
  const server = await startServer(undefined, undefined, false, { smsPerHour: 8 });
  const numbers = Array.from({ length: 5 }, (_, i) => `0912111111${i}`);
  for (const number of numbers) await device(server).post('register', { ...sara, phone: number });
  const send = async (number: string, network: number) =>
    (await device(server, from(network)).post('otp/send', { phone: number, purpose: 'ResetPassword' }))
      .status;
  // Twenty requests for numbers without an account succeed without a message. If they counted, the
  // eight messages of this hour would be gone before the real ones below.
  for (let i = 10; i < 30; i++) expect(await send(`091933333${i}`, 1)).toBe(200);
  const networks = [1, 1, 1, 2, 3];
  const answers: number[] = [];
  // Sent one after another, as each answer depends on those before it. Network 1 gets two messages
  // and is then refused, network 2 gets the third, and network 3 is refused although it has sent
  // none: new numbers may not take the whole hour.
  for (const [i, network] of networks.entries()) answers.push(await send(numbers[i]!, network));
  expect(answers).toEqual([200, 200, 429, 200, 429]);
  const { id } = await server.signUp();
  // Gives the number to a user who already has an account. Network 3, just refused for a new
  // number, gets one message for this one.
  await server.sql`update identity.users set phone = ${phone} where id = ${id}`;
  expect([await send(phone, 3), await send(phone, 3)]).toEqual([200, 429]);
  expect(await server.readSms(numbers[2]!)).toEqual([]);
});

test('whatever strangers try, the own device keeps its way in, and a new one gets in by code', async () => {
  const server = await startServer();
  await device(server).signUp();
  const web = { 'x-auth-mode': 'cookie' };
  const { headers } = await device(server, web).post('login', sara);
  // A sign-in in cookie mode may set several cookies, so the one for the known device is picked by
  // the start of its name.
  const cookie = headers
    .getSetCookie()
    .map(set => set.split(';')[0])
    .find(set => set!.startsWith('known-'))!;

  // Eleven networks make ten guesses each, which exhausts the number as a whole and not just one
  // address.
  const guesses = Array.from({ length: 110 }, (_, i) =>
    device(server, from(i % 11)).post('login', { phone, password: 'a wrong one' }),
  );
  await Promise.all(guesses);
  for (let i = 0; i < 11; i++) await device(server, from(i)).post('otp/send', { phone });
  // Nothing of it is forgotten while this test runs.
  await server.sql`
    update identity.attempts set ends_at = ends_at + interval '1 hour'
    where key in (${`password ${phone}`}, ${`send ${phone}`})`;

  // Shares its address with some of the guesses, so only the cookie can set it apart from the
  // strangers.
  const own = device(server, { ...web, cookie, ...from(1) });
  expect(await own.post('login', sara)).toMatchObject({ status: 200 });
  const code = await own.askCode();
  const wrong = code === '000000' ? '000001' : '000000';
  const stranger = device(server, from(2));
  // One guess short of the five that lock a code. The own device's code is untouched, and the one
  // sent earlier to devices without the cookie also still works further down.
  for (let i = 0; i < 4; i++) await stranger.post('otp/verify', { phone, code: wrong });
  expect(await own.post('otp/verify', { phone, code })).toMatchObject({ status: 200 });

  const before = await server.readSms(phone);
  const newDevice = device(server, from(99));
  expect(await newDevice.post('login', sara)).toMatchObject({
    status: 429,
    message: expect.stringContaining('پیامک') as string,
  });
  // The answer is 200 but no further message goes out, as the unchanged list shows. The student
  // can use the code that strangers caused to be sent before.
  expect(await newDevice.post('otp/send', { phone })).toMatchObject({ status: 200 });
  expect(await server.readSms(phone)).toEqual(before);
  const latest = before.at(-2)!.text.slice(-6); // the last one is for the own device
  expect(await newDevice.post('otp/verify', { phone, code: latest })).toMatchObject({ status: 200 });

  // An ordinary sign-out keeps the cookie of the known device; it goes only when the request asks
  // for that.
  const kept = await own.post('logout');
  expect(kept.headers.getSetCookie().join()).not.toContain('known-');
  const forgotten = await own.post('logout', { forgetDevice: true });
  expect(forgotten.headers.getSetCookie().join()).toContain(`${cookie.split('=')[0]}=;`);

  // Turns "known-…=device.proof" into "known-…=xdevice.proof". The proof is an HMAC over number
  // and device, so it no longer fits and the browser is treated as a new one.
  const forged = device(server, { ...web, cookie: cookie.replace('=', '=x'), ...from(98) });
  expect(await forged.post('login', sara)).toMatchObject({ status: 429 });
});

test('a sign-in does not wait behind all that register from elsewhere', async () => {
  const server = await startServer();
  await device(server).signUp();
  let registered = 0;
  const registrations = Array.from({ length: 40 }, async (_, i) => {
    const number = `091944444${10 + i}`;
    await device(server, from(1)).post('register', { ...sara, phone: number });
    registered++;
  });
  expect(await device(server, from(2)).post('login', sara)).toMatchObject({ status: 200 });
  // Hashes are made two at a time, with turns shared out by network. In one common queue the
  // sign-in would come after nearly all 40 registrations; here fewer than 30 may have finished
  // before it.
  expect(registered).toBeLessThan(30);
  await Promise.all(registrations);
});

test('a code that is asked for again after a lost answer is the one on its way', async () => {
  const server = await startServer();
  await device(server).signUp();
  const retrying = device(server, { 'idempotency-key': randomUUID() });
  const code = await retrying.askCode();
  // With the first one this makes seven requests under one key, more than the five that a
  // connection gets for a number. They pass because a repeat neither counts nor sends: the two
  // messages below are the one of the sign-up and this one.
  for (let i = 0; i < 6; i++) expect(await retrying.askCode()).toBe(code); // counts as one
  expect(await server.readSms(phone)).toHaveLength(2);
  expect(await device(server).post('otp/verify', { phone, code })).toMatchObject({ status: 200 });
  await retrying.askCode();
  expect(await server.readSms(phone)).toHaveLength(3); // the first one was used up
});

test('hands codes to an SMS service, and says so when it does not take them', async () => {
  const heard: unknown[] = [];
  let status = 200;
  // The handler reads this and the status only when it answers, so a test can hold a reply back
  // and change it. A request is noted before the wait, which shows that it has arrived while its
  // answer is still open.
  let busy = Promise.resolve();
  const service = createHttpServer((request, response) => {
    void text(request).then(async body => {
      heard.push([request.headers.authorization, JSON.parse(body)]);
      await busy;
      response.writeHead(status).end();
    });
  });
  // Port 0 lets the system choose a free one. It is known only once the service listens, so this
  // must come before the address is built.
  await new Promise<void>(done => service.listen(0, '127.0.0.1', done));
  onTestFinished(() => void service.close());
  const url = `http://127.0.0.1:${(service.address() as AddressInfo).port}/send`;
  const server = await startServer(undefined, undefined, false, { sms: new SmsGateway(url, 'the key') });
  const { post } = device(server);
  await post('register', sara);

  expect(await post('otp/send', { phone })).toMatchObject({ status: 200 });
  expect(heard).toEqual([['Bearer the key', { phone, text: expect.stringMatching(/#\d{6}$/) as string }]]);
  status = 500;
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const retrying = device(server, { 'idempotency-key': randomUUID() });
  const notSent = { status: 502, errorCode: 'Identity.CodeNotSent' };
  const send = () => retrying.post('otp/send', { phone });
  let refuse = () => {};
  // The executor runs at once, so the real resolver has replaced the empty function before it is
  // called.
  busy = new Promise(resolve => (refuse = resolve));
  const first = send();
  // Waits until the service holds the first request, so that the repeated one surely overlaps it.
  await expect.poll(() => heard).toHaveLength(2);
  const repeated = send(); // as the line was lost meanwhile
  for (let i = 0; i < 20; i++) await fetch(`${server.address}/health`); // it has long arrived
  refuse();
  expect(await Promise.all([first, repeated])).toMatchObject([notSent, notSent]);
  // A failure is not kept as a success for the key: asking again once more reports that nothing
  // was sent.
  expect(await send()).toMatchObject(notSent);
  expect(JSON.stringify(error.mock.calls)).not.toMatch(/#\d{6}|0912/);
});

test('forgives a lost refresh token, and ends the session when a copied one is used', async () => {
  const server = await startServer();
  const { post, signUp } = device(server);
  const refresh = async (token?: string) => (await post('refresh', { token })).data?.refreshToken;
  // Moves the last renewal into the past, which has the same effect as waiting.
  const pass = (time: string) =>
    server.sql`update identity.sessions set renewed_at = renewed_at - ${time}::interval`;

  const { refreshToken: first } = await signUp();
  const [second, sameTime] = await Promise.all([refresh(first), refresh(first)]);
  // Two tabs that refresh together must end up with the same token, or one of them would hold an
  // outdated one.
  expect(second).toBe(sameTime);

  await pass('1 day');
  // The first token still works a day later because its successor has not been used, so the answer
  // may have been lost. Using the second after the third was issued means that two holders exist:
  // it is refused and the third dies with it.
  const third = await refresh(first);
  expect(third).toBeTruthy();
  expect(third).not.toBe(second);
  expect(await refresh(second)).toBeUndefined();
  expect(await refresh(third)).toBeUndefined();
});

test('in browsers the refresh token is a cookie that no script can read', async () => {
  const server = await startServer();
  await device(server).signUp();
  const browser = device(server, { 'x-auth-mode': 'cookie' });
  // A browser without a session is an ordinary case, so it gets 200 with success false and not an
  // error status.
  expect(await browser.post('refresh')).toMatchObject({ status: 200, success: false });
  const { data, headers } = await browser.post('login', sara);
  expect(data).not.toHaveProperty('refreshToken');
  const [set = ''] = headers.getSetCookie();
  expect(set).toMatch(/; Path=\/api\/v1\/identity; HttpOnly; SameSite=Strict/);

  const cookie = set.split(';')[0]!;
  const withCookie = (mode: object) => device(server, { cookie, ...mode });
  // The cookie alone is not enough: without the header for cookie mode it is ignored.
  expect(await withCookie({}).post('refresh')).toMatchObject({ status: 401 });
  const renewed = await withCookie({ 'x-auth-mode': 'cookie' }).post('refresh');
  expect(renewed).toMatchObject({ status: 200 });

  // The sign-out knows only the older cookie, as a refresh was on its way.
  const { headers: signedOut } = await withCookie({}).post('logout');
  expect(signedOut.getSetCookie()[0]).toContain(cookie.split('=')[0]);
  const revived = device(server, {
    'x-auth-mode': 'cookie',
    cookie: renewed.headers.getSetCookie()[0]!.split(';')[0]!,
  });
  // The newer cookie belongs to the session that the older one signed out, so it must not bring
  // that session back.
  expect(await revived.post('refresh')).toMatchObject({ status: 401 });
  await vi.waitFor(async () => expect(await browser.me(renewed.data!)).toMatchObject({ status: 401 }));
});

test('nobody signs a device out who knows only the id of its session', async () => {
  const server = await startServer();
  const { post, signUp, me } = device(server);
  const session = await signUp();
  const [id] = session.refreshToken!.split('.');
  // Has the right id in front of the dot and a wrong secret after it. Neither signing out nor
  // refreshing with it may end the session, as the real token shows by still working.
  const guess = `${id}.${'x'.repeat(65)}`;
  await post('logout', { refreshToken: guess });
  expect(await post('refresh', { token: guess })).toMatchObject({ status: 401 });
  expect(await post('refresh', { token: session.refreshToken })).toMatchObject({ status: 200 });

  await post('logout', { refreshToken: session.refreshToken });
  await vi.waitFor(async () => expect(await me(session)).toMatchObject({ status: 401 }));
});

test('a sign-out bears cookies that are none of ours', async () => {
  // These names share the prefix "session-" but go on with a letter outside ASCII, nothing at all,
  // or a space. The sign-out has to pass over them without failing.
  const browser = device(await startServer(), {
    cookie: 'session-ü=1; session-=2; session-a b=3; session-x=4',
  });
  expect(await browser.post('logout')).toMatchObject({ status: 200 });
});

test('a suspended user is out at once, and told why', async () => {
  const server = await startServer();
  const { post, signUp, me } = device(server);
  const session = await signUp();
  const { id } = session.user;
  const hub = server.on({ id }).hub('notifications', session.accessToken);
  const closed = vi.fn();
  hub.onclose(closed);
  await hub.start();

  // Changed directly in the database, so no request tells the server: it has to notice by itself,
  // refuse the access token and close the open hub connection.
  await server.sql`update identity.users set status = 2 where id = ${id}`;
  await vi.waitFor(async () => expect(await me(session)).toMatchObject({ status: 401 }));
  await vi.waitFor(() => expect(closed).toHaveBeenCalled());
  const suspended = { errorCode: 'Identity.AccountSuspended' };
  expect(await post('refresh', { token: session.refreshToken })).toMatchObject({ status: 401, ...suspended });
  expect(await post('login', sara)).toMatchObject({ status: 403, ...suspended });
});

test('a username belongs to one user, in small letters or capitals', async () => {
  const { signUp } = await startServer();
  const [first, second] = [await signUp(), await signUp()];
  const choose = (user: typeof first, username: string) => user.post('/identity/username', { username });
  expect(await choose(first, '@Sara_۱')).toMatchObject({ data: { username: 'Sara_1', handle: 'Sara_1' } });
  // Differs from the user's own name only in its capital, so it must not collide with itself. For
  // the second user the same letters are taken.
  expect(await choose(first, 'sara_1')).toMatchObject({ status: 200 });
  expect(await choose(second, 'SARA_1')).toMatchObject({ status: 409, errorCode: 'Identity.UsernameTaken' });
  expect(await choose(second, 'سارا')).toMatchObject({ status: 400, errors: [{ field: 'username' }] });
});
