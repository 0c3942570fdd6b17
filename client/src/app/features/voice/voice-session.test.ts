/*
 * Drives a VoiceSession through joins, losses, server events and mutes, with the server API, the
 * signaling hub, the media engine, the keys and the user replaced by test doubles. Each test
 * builds its set with start(), changes how a double answers, pushes an event through tell or fires
 * a window event, and then reads the phase and the recorded calls. Recovery, key renewal and the
 * event handling run for real on top of the doubles. The clock is faked, so a wait between two
 * tries passes when a test calls pass.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { VoiceModerationAction } from '#contract/rules/voice';
import type { VoiceJoin, VoiceParticipantInfo } from '#contract/voice';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { VoiceKeyService } from './keys/voice-key-service';
import { type Speaker, VoiceMediaEngine } from './media/voice-media-engine';
import { VoiceApi } from './voice-api';
import { VoiceCallState } from './voice-call-state';
import { VoiceError } from './voice-error';
import { VoiceSession } from './voice-session';
import { VoiceSignaling } from './voice-signaling';

/**
 * What a join answers unless a test replaces it. Events pushed with tell have to carry this
 * sessionId, 'call', to count for the session.
 */
const join: VoiceJoin = {
  sessionId: 'call',
  identity: 'phone',
  participantId: 'me',
  epoch: 1,
  role: 'moderator',
  room: { title: 'ریاضی', pttEnabled: false },
  e2eeMode: 'sframe',
  protocol: { capabilities: ['ptt'], heartbeatIntervalSeconds: 10 },
  sfu: { url: '/', token: '', scope: 'global' },
  iceServers: [],
  audio: { maxAverageBitrate: 32_000, useDtx: true, stereo: false },
};
/**
 * 'me' gets the identity and role that the join answer gives; others are speakers whose identity
 * equals their id. The extra fields are spread last and win: person('omid', { status: 'left' }) is
 * a speaker who has left.
 */
const person = (participantId: string, more: Partial<VoiceParticipantInfo> = {}): VoiceParticipantInfo => ({
  participantId,
  identity: participantId === 'me' ? 'phone' : participantId,
  userId: participantId,
  displayName: participantId,
  role: participantId === 'me' ? 'moderator' : 'speaker',
  status: 'joined',
  isMuted: false,
  isForceMuted: false,
  ...more,
});
/**
 * The session decides by this server code whether a refusal is final or worth another try.
 */
const refusal = (errorCode: string) => new VoiceError('TransportUnavailable', { errorCode });

/**
 * The providers have to be in place before VoiceSession is injected, because its constructor
 * subscribes to the hub and fills the engine's handlers at once.
 */
function start() {
  const api = {
    join: vi.fn<(...given: unknown[]) => Promise<VoiceJoin>>(async () => join),
    leave: vi.fn(async () => {}),
    moderate: vi.fn(async (_: string, who: string) => {
      // One participant refuses, so a test can show that muting goes on past a failure.
      if (who === 'host') throw refusal('Voice.NotAModerator');
    }),
    session: vi.fn(async () => null),
  };
  // Closing this hub itself pushes 'disconnected', so the session also hears of disconnects that
  // it brought about and must not take them for a new loss.
  const hub = {
    events$: new Subject<unknown[]>(),
    state$: new Subject<string>(),
    attach: vi.fn(async () => {}),
    disconnect: vi.fn(async () => hub.state$.next('disconnected')),
    participantUpdate: async () => {},
    heartbeat: async () => {},
    reachServer: vi.fn(async () => true),
    bye: vi.fn(async () => {}),
    updateEpoch: () => {},
  };
  // The handlers start undefined and the session's constructor sets them; a test calls them to act
  // as the media layer. The engine counts as connected until a test says otherwise.
  const engine = {
    speakers: signal<Speaker[]>([]),
    audioPlaybackBlocked: signal(false),
    primeAudio: async () => {},
    connect: vi.fn(async () => {}),
    setTrackEnabled: vi.fn<(on: boolean) => Promise<void>>(async () => {}),
    setPlaybackEnabled: async () => {},
    teardown: vi.fn(async () => {}),
    isConnected: vi.fn(() => true),
    sampleTransport: async () => undefined,
    onEncryptionError: undefined as ((failure: Error) => void) | undefined,
    onDisconnected: undefined as ((isReplaced: boolean) => void) | undefined,
  };
  const keys = {
    registerDevice: async () => {},
    setMode: () => {},
    configureSession: () => {},
    loadFor: vi.fn(async () => {}),
    rotateForMemberJoin: vi.fn(async () => {}),
    onGenerationAnnounced: () => {},
    reset: () => {},
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthSessionService, useValue: { user: signal({ id: 'me' }) } },
      { provide: VoiceApi, useValue: api },
      { provide: VoiceSignaling, useValue: hub },
      { provide: VoiceMediaEngine, useValue: engine },
      { provide: VoiceKeyService, useValue: keys },
    ],
  });
  const session = TestBed.inject(VoiceSession);
  // Packs the event name and its arguments into one array, the form in which events$ emits. A
  // Subject delivers synchronously, so handlers have started when this returns; what they await
  // still needs pass(0).
  const tell = (...event: unknown[]) => hub.events$.next(event);
  return { session, state: TestBed.inject(VoiceCallState), api, hub, engine, keys, tell };
}

/**
 * The async variant also lets promise callbacks run, so pass(0) settles pending steps without
 * moving the clock.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => vi.useFakeTimers());
// Retries still pending from a call that a test left open are dropped along with the fake clock.
afterEach(() => vi.useRealTimers());

it('joins with an open microphone, or only listens', async () => {
  const { session, state, engine } = start();
  await session.joinRoom('room');
  expect([session.phase(), session.muted(), state.live(), state.roomTitle()]).toEqual([
    'live',
    false,
    true,
    'ریاضی',
  ]);
  await session.leave();
  expect([session.phase(), state.live()]).toEqual(['left', false]);

  // Forgets the calls of the first join, so the check below sees the listening one alone.
  engine.setTrackEnabled.mockClear();
  await session.joinRoom('room', true);
  // Listening only sets the track once, to closed; the microphone is not opened and then shut.
  expect([session.muted(), engine.setTrackEnabled.mock.calls]).toEqual([true, [[false]]]);
});

it('ends a join that is no longer wanted, and lets the next one wait for that', async () => {
  const { session, api, engine } = start();
  // The promise executor runs synchronously, so answer is the real resolver before the join
  // starts.
  let answer: (reply: VoiceJoin) => void = () => {};
  api.join.mockReturnValueOnce(new Promise(resolve => (answer = resolve)));
  const first = session.joinRoom('room');
  // Lets the join get past permission and device registration, up to the server's open answer.
  await pass(0);
  await session.prepare(); // the page was opened again
  expect(session.phase()).toBe('joining');
  await session.leave();
  const second = session.joinRoom('other');
  await pass(0);
  // The second join is queued behind the first, which still waits for its answer.
  expect(api.join).toHaveBeenCalledTimes(1);

  answer(join);
  await Promise.all([first, second]);
  // The late answer did open a place on the server, so the cancelled join has to give it back.
  expect(api.leave).toHaveBeenCalledWith('call');
  expect(engine.connect).toHaveBeenCalledTimes(1);
  expect([session.phase(), session.roomId()]).toEqual(['live', 'other']);

  await session.leave();
  // Its work is queued but not begun when the next call leaves the room, so it stops at its
  // opening check.
  const third = session.joinRoom('room');
  await Promise.all([third, session.joinRoom('other')]); // another room was chosen meanwhile
  expect([session.phase(), session.roomId()]).toEqual(['live', 'other']);
});

it('comes back muted after a loss, as it was left, and tries without end', async () => {
  const { session, api, hub, engine } = start();
  await session.joinRoom('room');
  // This failure isn't final, so recovery goes on trying.
  api.join.mockRejectedValue(new VoiceError('NetworkUnstable'));
  hub.state$.next('disconnected');
  // Pressed while the connection is lost: the choice has to survive until the call is back.
  await session.toggleMute();
  await pass(1000);
  // The waits grow by 8 seconds and stop at 30. Each is checked at both edges: after 7999 ms there
  // is no new try, one millisecond later there is exactly one.
  for (const wait of [8000, 16_000, 24_000, 30_000, 30_000]) {
    const tries = api.join.mock.calls.length;
    await pass(wait - 1);
    expect(api.join).toHaveBeenCalledTimes(tries);
    await pass(1);
    expect(api.join).toHaveBeenCalledTimes(tries + 1);
  }
  api.join.mockResolvedValue(join);
  engine.setTrackEnabled.mockClear();
  // Being online again cuts the running 30-second wait short.
  window.dispatchEvent(new Event('online'));
  await pass(0);
  expect(api.join).toHaveBeenLastCalledWith('room', null, expect.objectContaining({ identity: 'phone' }));
  expect([session.phase(), session.muted()]).toEqual(['live', true]);
  expect(engine.setTrackEnabled.mock.calls).toEqual([[false]]);
});

it('keeps a healthy call as it is when the page is seen again, and joins a broken one anew at once', async () => {
  const { session, api, hub, engine } = start();
  await session.joinRoom('room');
  window.dispatchEvent(new Event('online'));
  await pass(10_000);
  expect(api.join).toHaveBeenCalledTimes(1);

  // This promise never settles, so the check must give up by itself; the new join has to come
  // within 2100 ms.
  hub.reachServer.mockReturnValueOnce(new Promise(() => {})); // the line is gone, and nothing says so
  window.dispatchEvent(new Event('online'));
  await pass(2100);
  expect(api.join).toHaveBeenCalledTimes(2);
  // An engine that reports no connection needs no such wait, hence 100 ms here.
  engine.isConnected.mockReturnValueOnce(false);
  window.dispatchEvent(new Event('online'));
  await pass(100);
  expect(api.join).toHaveBeenCalledTimes(3);
});

it('pushes to talk where the room wants it, whatever else is known of the room', async () => {
  const { session, api, engine } = start();
  // Push-to-talk takes both this room setting and the 'ptt' capability in the join answer.
  api.join.mockResolvedValue({ ...join, room: { title: 'ریاضی', pttEnabled: true } });
  await session.joinRoom('room');
  expect([session.pttEnabled(), session.muted(), engine.setTrackEnabled.mock.calls]).toEqual([
    true,
    true,
    [[false]],
  ]);
});

it('keeps a microphone open that its own button has opened when the page and its push-to-talk go', async () => {
  const { session, api } = start();
  api.join.mockResolvedValue({ ...join, room: { title: 'ریاضی', pttEnabled: true } });
  await session.joinRoom('room');
  await session.toggleMute();
  // Releasing a button that wasn't held must not close what toggleMute opened.
  await session.setPttHeld(false);
  expect(session.muted()).toBe(false);
});

it('shows nobody as talking whom a moderator has silenced, though the finger stays on the button', async () => {
  const { session, api, tell } = start();
  api.join.mockResolvedValue({ ...join, room: { title: 'ریاضی', pttEnabled: true } });
  await session.joinRoom('room');
  const talks = () => [session.pttHeld(), !session.muted()];
  await session.setPttHeld(true);
  expect(talks()).toEqual([true, true]);
  // Nobody calls setPttHeld(false) here, so the held state has to fall because of the event.
  tell('VoiceParticipant', 'call', person('me', { isForceMuted: true }));
  await pass(0);
  expect(talks()).toEqual([false, false]);
});

it('does not come back after leaving, nor where there is nothing to come back to', async () => {
  const { session, state, api, hub } = start();
  await session.joinRoom('room');
  hub.state$.next('disconnected');
  await session.leave();
  // Twice the longest wait between tries, so a retry left running would show.
  await pass(60_000);
  expect(api.join).toHaveBeenCalledTimes(1);

  await session.joinRoom('room');
  // One of the final codes: the first refusal ends recovery instead of starting another wait.
  api.join.mockRejectedValue(refusal('VoiceSession.Ended'));
  hub.state$.next('disconnected');
  await pass(1000);
  expect([session.phase(), state.notice()]).toEqual(['ejected', 'این گفتگوی صوتی به پایان رسیده است.']);
});

it('comes back after the media server put it out, unless a moderator did', async () => {
  const { session, state, api, engine } = start();
  await session.joinRoom('room');
  engine.onDisconnected?.(false); // as when it was silent for too long
  await pass(1000);
  expect(api.join).toHaveBeenCalledTimes(2);
  expect(session.phase()).toBe('live');

  // The engine's signal is the same as above; the refused join is what tells a removal from a
  // timeout.
  api.join.mockRejectedValue(refusal('Voice.Room.Restricted'));
  engine.onDisconnected?.(false);
  await pass(1000);
  expect([session.phase(), state.notice()]).toEqual(['ejected', 'مدیر اتاق شما را از این گفتگو خارج کرد.']);
});

it('makes a new key after a loss, which may have kept a newcomer from getting theirs', async () => {
  const { session, hub, keys, tell } = start();
  await session.joinRoom('room');
  const everybody = [person('me'), person('omid')];
  tell('VoiceRoster', 'call', everybody);
  hub.state$.next('disconnected');
  await pass(1000);
  // The same people as before, yet a second key is due because the connection was lost in between.
  // The identical roster after it brings no third.
  tell('VoiceRoster', 'call', everybody);
  expect(keys.rotateForMemberJoin).toHaveBeenCalledTimes(2);
  tell('VoiceRoster', 'call', everybody);
  expect(keys.rotateForMemberJoin).toHaveBeenCalledTimes(2);

  // The third rotation fails and is tried again within two seconds, which makes four.
  keys.rotateForMemberJoin.mockRejectedValueOnce(new VoiceError('NetworkUnstable'));
  tell('VoiceRoster', 'call', [...everybody, person('mina')]);
  await pass(2000);
  expect(keys.rotateForMemberJoin).toHaveBeenCalledTimes(4);
});

it('follows what the server tells', async () => {
  const { session, engine, keys, tell } = start();
  await session.joinRoom('room');
  tell('VoiceRoster', 'call', [person('me')]);
  expect(keys.rotateForMemberJoin).not.toHaveBeenCalled();
  tell('VoiceRoster', 'call', [person('me'), person('omid')]);
  // Leaving also forgets that omid had a key, so his return below counts as a newcomer's.
  tell('VoiceParticipant', 'call', person('omid', { status: 'left' }));
  expect(session.roster()).toHaveLength(1);
  tell('VoiceRoster', 'call', [person('me'), person('omid')]); // back, and without a key
  expect(keys.rotateForMemberJoin).toHaveBeenCalledTimes(2);

  // A missing key may still be on its way, so this must not end the call.
  engine.onEncryptionError?.(new Error('MissingKey: missing key at index 2'));
  tell('VoiceParticipant', 'call', person('me', { isForceMuted: true }));
  await pass(0);
  expect([session.phase(), session.muted()]).toEqual(['live', true]);
  // A forced mute holds against the user's own button.
  await session.toggleMute();
  expect(session.muted()).toBe(true);

  // Neither a removal in another session nor that of another participant touches this call.
  tell('VoiceRemoved', 'other call', 'me', 'kicked');
  tell('VoiceRemoved', 'call', 'omid', 'kicked');
  expect(session.phase()).toBe('live');
  // The replacement comes first, and the 'kicked' after it must not overwrite its reason.
  tell('VoiceError', null, 'Voice.Connection.Replaced', '');
  tell('VoiceRemoved', 'call', 'me', 'kicked');
  expect([session.phase(), session.ejectionReason()]).toEqual(['ejected', 'transferred']);
});

it('mutes everybody who is there, though one may not be muted', async () => {
  const { session, api, tell } = start();
  await session.joinRoom('room');
  const people = ['me', 'host', 'omid', 'mina'].map(name => person(name));
  tell('VoiceRoster', 'call', [...people, person('gone', { status: 'left' })]);
  await session.muteEveryone();
  const muted = api.moderate.mock.calls as unknown[][];
  // The order is the roster's, not that of the event. 'me' and the one who left are skipped, and
  // mina and omid follow although host was refused.
  expect(muted.map(([, who]) => who)).toEqual(['host', 'mina', 'omid']);
  expect(muted.every(([, , action]) => action === VoiceModerationAction.Mute)).toBe(true);
});
