/*
 * Plays a call between several devices against a small in-memory server, with real cryptography
 * and faked time. Each device gets a key service of its own from a freshly configured test bed,
 * and a map that records which keys were installed. The tests then let these services load, rotate
 * and wait for keys at the same time, and compare what arrived.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { KeyRecipient, OwnKeyCopy, SealedKeyEntry } from '#contract/voice';
import { VoiceApi } from '../voice-api';
import { VoiceError } from '../voice-error';
import { E2EE_DEVICE_LOADER } from './device-identity';
import { exportPublicKey } from './sealing';
import { KEY_PROVIDER_FACTORY, VoiceKeyService } from './voice-key-service';

/** The server's part for one call, and one device in it. */
class Call {
  readonly devices: KeyRecipient[] = [];
  copies: (OwnKeyCopy & { userId: string })[] = [];
  generation = 0;
  distributor = '';

  async device(userId: string) {
    const keys = await crypto.subtle.generateKey({ name: 'ECDH', namedCurve: 'P-256' }, false, ['deriveKey']);
    const id = `device of ${userId}`;
    const publicKey = await exportPublicKey(keys.publicKey);
    this.devices.push({ userId, deviceId: id, algorithm: 'ECDH-P256', publicKey });
    // The first device to come makes the keys until a test appoints another.
    this.distributor ||= userId;
    const installed = new Map<number, string>();
    const install = async (generation: number, key: Uint8Array) =>
      void installed.set(generation, key.toString());
    // A new injector gives a new root service. Services taken from earlier injectors go on
    // working, which lets two devices take part in one test.
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({
      providers: [
        { provide: VoiceApi, useValue: this.apiOf(userId) },
        { provide: E2EE_DEVICE_LOADER, useValue: async () => ({ id, keys }) },
        { provide: KEY_PROVIDER_FACTORY, useValue: async () => ({ install }) },
      ],
    });
    const service = TestBed.inject(VoiceKeyService);
    service.setMode('sframe');
    service.configureSession('call', 'room');
    return { service, installed };
  }

  private apiOf(userId: string) {
    return {
      // Like the filter by generation that the service relies on: a minimum of 0 gives whatever
      // copy there is.
      myKeys: async (_: string, least: number) =>
        this.copies.filter(copy => copy.userId === userId && copy.generation >= least),
      recipientKeys: async () => {
        if (this.distributor === userId) return this.devices;
        // The service must recognise this code and wait instead of failing.
        throw new VoiceError('TransportUnavailable', { errorCode: 'Voice.Key.NotDistributor' });
      },
      session: async () => ({ sessionId: 'call', keyGeneration: this.generation }),
      distributeKeys: async (_: string, sent: { generation: number; entries: SealedKeyEntry[] }) => {
        this.generation = sent.generation;
        // Replaces the earlier copies, so a device that was not among the recipients finds none.
        // The field names change from those sent to those read.
        this.copies = sent.entries.map(entry => ({
          userId: entry.recipientUserId,
          generation: sent.generation,
          recipientDeviceId: entry.recipientDeviceId,
          ephemeralPublicKey: entry.ephemeralPublicKeyBase64,
          nonce: entry.nonceBase64,
          wrappedKey: entry.wrappedKeyBase64,
        }));
      },
    };
  }
}

/**
 * Kept before the fake timers are installed, as finish needs one that really runs.
 */
const realTimeout = setTimeout;
beforeEach(() => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] }));
afterEach(() => vi.useRealTimers());

/** Lets time pass until it is done; encrypting takes real time in between. */
async function finish<T>(work: Promise<T>): Promise<T> {
  let isDone = false;
  const end = () => (isDone = true);
  // Handles a rejection too, so that it is not reported as unhandled while time still passes; the
  // caller gets it from the return below.
  work.then(end, end);
  while (!isDone) {
    await vi.advanceTimersByTimeAsync(100);
    // Web Crypto finishes outside the faked clock. One real turn per 100 faked milliseconds lets
    // its results come in.
    await new Promise(resolve => realTimeout(resolve));
  }
  return work;
}

it('shares one key among all devices, and a new one once somebody has come', async () => {
  const call = new Call();
  const sara = await call.device('sara');
  await finish(sara.service.loadFor('call', 0));
  expect([sara.service.generation(), sara.service.indicator()]).toEqual([1, 'on']);

  const omid = await call.device('omid');
  // Finds no copy and is not the distributor, so it keeps polling while sara makes generation 2
  // for both devices.
  const joining = omid.service.loadFor('call', 0);
  await finish(sara.service.rotateForMemberJoin('call'));
  await finish(joining);
  expect([...sara.installed.keys()]).toEqual([1, 2]);
  // Omid never holds generation 1, which was made before he came, and his bytes for generation 2
  // equal sara's.
  expect([...omid.installed]).toEqual([[2, sara.installed.get(2)]]);

  // An announcement newer than the installed 2 turns the indicator back until that key arrives.
  omid.service.onGenerationAnnounced(3);
  expect(omid.service.indicator()).toBe('pending');
});

it('makes the key itself when the device that was to make it goes meanwhile', async () => {
  const call = new Call();
  await call.device('sara');
  const omid = await call.device('omid');
  const joining = omid.service.loadFor('call', 0);
  // Several polls pass in vain. The next one after the change finds no copy either, but may now
  // distribute, and the one after that finds the copy.
  await vi.advanceTimersByTimeAsync(3000);
  call.distributor = 'omid';
  await finish(joining);
  expect(omid.service.generation()).toBe(1);
});

it('gives up when nobody makes a key, and installs nothing after the call', async () => {
  const call = new Call();
  await call.device('sara');
  const omid = await call.device('omid');
  await expect(finish(omid.service.loadFor('call', 0))).rejects.toMatchObject({
    code: 'E2eeInitializationFailed',
  });
  // The reset comes before the queued task has begun, so the task returns without asking for a
  // key, although this device could now make one.
  const joining = omid.service.loadFor('call', 0);
  omid.service.reset();
  call.distributor = 'omid';
  await finish(joining.catch(() => undefined));
  expect(omid.installed.size).toBe(0);
});
