/*
 * Checks the rules of a voice call that need no server, microphone or real connection: error
 * texts, quality scores, transport statistics, the roster and the messages on leaving. Each test
 * feeds plain values to the functions and compares the results. Several expected values sit right
 * at a threshold or depend on the order of the input, so a changed constant shows up here.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { expect, it } from 'vitest';
import type { VoiceParticipantInfo } from '#contract/voice';
import { browserGuidance } from './device/mic-permission-service';
import { ejectionMessage } from './ejection-message';
import { readTransport } from './media/transport-stats';
import { connectionLabel } from './path/connection-label';
import { MovingAverage, QualityClassifier, qualityScore } from './path/quality';
import { serverCodeOf, toVoiceError, VoiceError } from './voice-error';
import { findActiveSpeaker, listRoster } from './voice-roster';

const refused = (status: number, errorCode?: string) =>
  new HttpErrorResponse({ status, error: errorCode ? { success: false, errorCode } : null });

it('finds for every failure what the user is told, and keeps the code of the server', () => {
  // A known server code wins over the HTTP status, even over 200. 'Voice.Connection.Replaced' is
  // in neither table, nor is 409, so it gets the fallback text while its code stays readable.
  const cases: [failure: unknown, told: string, code: string | null][] = [
    [refused(200, 'Voice.Banned'), 'RoomAccessDenied', 'Voice.Banned'],
    [refused(409, 'VoiceSession.Full'), 'RoomFull', 'VoiceSession.Full'],
    [refused(409, 'Voice.Connection.Replaced'), 'TransportUnavailable', 'Voice.Connection.Replaced'],
    [refused(403), 'RoomAccessDenied', null],
    [refused(0), 'NetworkUnstable', null],
    [refused(500), 'TransportUnavailable', null],
    [{ error: { code: 'Voice.Disabled' } }, 'VoiceUnavailable', 'Voice.Disabled'],
    [new VoiceError('PermissionDenied', 'some text'), 'PermissionDenied', null],
  ];
  for (const [failure, told, code] of cases) {
    const error = toVoiceError(failure);
    // The extra wrapping makes serverCodeOf walk through the causes down to the server's answer.
    expect([error.code, serverCodeOf(new VoiceError('RoomFull', error))]).toEqual([told, code]);
  }
});

it('scores a connection, and names its quality without wavering', () => {
  const score = (lossPermille: number, rttMs: number, jitterMs: number) =>
    qualityScore({ lossPermille, rttMs, jitterMs, bitrateBps: 0 });
  // The first case is 0.6 × 10/100 + 0.2 × 200/400 + 0.2 × 30/120 = 0.21 badness, hence 790. The
  // last lies far beyond the worst values, and each share is capped at 1, so it scores 0 and not
  // less.
  expect([score(10, 200, 30), score(0, 0, 0), score(100, 400, 120), score(900, 9000, 900)]).toEqual([
    790, 1000, 0, 0,
  ]);

  const average = new MovingAverage();
  // The first sample is taken whole, then 100 + 0.3 × 100 = 130 and 130 + 0.3 × 170 = 181.
  expect([100, 200, 300].map(sample => average.push(sample))).toEqual([100, 130, 181]);

  const follow = (...scores: number[]) => {
    const classifier = new QualityClassifier();
    return scores.map(one => classifier.push(one));
  };
  // 350 drops to critical at once. The later scores are all above 500, but only the third sample
  // after the drop may raise the class, and it goes straight to good.
  expect(follow(350, 600, 620, 650)).toEqual(['critical', 'critical', 'critical', 'good']);
  // 450 is too good to enter critical but below the 500 needed to leave it, so no number of
  // samples helps.
  expect(follow(350, 450, 450, 450, 450).at(-1)).toBe('critical');
  // 800 still enters good, and 879 is one short of leaving it.
  expect(follow(800, 850, 850, 850, 879, 880)).toEqual([...Array<string>(5).fill('good'), 'excellent']);
  expect(connectionLabel('degraded', 'good').tone).toBe('ok');
  expect(connectionLabel('recovering', 'excellent')).toEqual({ label: 'در حال بازیابی صدا', tone: 'warn' });
});

it('reads how the sound fares from the statistics of the browser', () => {
  const read = (relay: object, bytes: number, at: number, before = { bytes: 0, at: 0 }) =>
    readTransport(
      [
        { type: 'outbound-rtp', bytesSent: bytes, packetsSent: 1000 },
        { type: 'remote-inbound-rtp', roundTripTime: 0.12, jitter: 0.004, packetsLost: 25 },
        { type: 'candidate-pair', state: 'succeeded', nominated: true, localCandidateId: 'l' },
        { type: 'local-candidate', id: 'l', ...relay },
      ],
      before,
      at,
    );
  const first = read({ candidateType: 'host' }, 1000, 5000);
  expect(first.sample).toEqual({ rttMs: 120, jitterMs: 4, lossPermille: 25, bitrateBps: 0 });
  // 8000 more bytes in 2000 ms are 64,000 bits in two seconds.
  expect(read({}, 9000, 7000, first.sent).sample.bitrateBps).toBe(32_000);
  const kinds = [{}, { relayProtocol: 'tcp' }, { protocol: 'udp' }].map(
    more => read({ candidateType: 'relay', ...more }, 0, 0).pathKind,
  );
  expect([first.pathKind, ...kinds]).toEqual(['direct', 'relay', 'relay_tls', 'relay']);
});

it('orders the people of a call, and puts the loudest in front', () => {
  const person = (name: string, more: Partial<VoiceParticipantInfo> = {}): VoiceParticipantInfo => ({
    participantId: name,
    identity: name,
    userId: name,
    displayName: name,
    role: 'speaker',
    status: 'joined',
    isMuted: false,
    isForceMuted: false,
    ...more,
  });
  const people = [
    person('یاسمن'),
    person('پارسا', { isMuted: true }),
    person('بهار', { status: 'left' }),
    person('نگار', { role: 'moderator' }),
    person('آرش', { role: 'listener' }),
  ];
  // The index serves as the level, so پارسا is the louder at 1 and یاسمن has 0. He is muted,
  // though, which is why she is the active speaker below.
  const speakers = ['یاسمن', 'پارسا'].map((identity, audioLevel) => ({ identity, audioLevel }));
  const roster = listRoster(people, speakers, { userId: 'نگار', muted: true });
  // بهار has left and is missing. آرش would come first by name but is a listener, so he ends up
  // last.
  expect(roster.map(one => one.displayName)).toEqual(['نگار', 'پارسا', 'یاسمن', 'آرش']);
  expect(roster[0]).toMatchObject({ isSelf: true, isMuted: true });
  expect(findActiveSpeaker(roster)?.displayName).toBe('یاسمن');
  // Without speakers the moderator is put in front.
  expect(findActiveSpeaker(listRoster(people, [], { userId: '', muted: false }))?.displayName).toBe('نگار');
  expect(findActiveSpeaker([])).toBeNull();
});

it('says why somebody was put out, and how to allow the microphone again', () => {
  const over = 'این گفتگوی صوتی به پایان رسیده است.';
  const byModerator = 'مدیر اتاق شما را از این گفتگو خارج کرد.';
  expect(['ended', 'VoiceSession.Ended', 'Voice.Room.Left', 'kicked', null].map(ejectionMessage)).toEqual([
    over,
    over,
    'از این اتاق خارج شدید.',
    byModerator,
    byModerator,
  ]);
  const chrome = browserGuidance('mozilla/5.0 chrome/140 safari/537');
  // Chrome's string names Safari too, so looking for that word alone would not tell the two apart.
  expect(browserGuidance('version/18 safari/605')).not.toBe(chrome);
  expect(browserGuidance('')).toBe(chrome);
});
