/*
 * Sees that this device holds the newest media key of the call and tells the interface whether
 * encryption is up to date. A load looks for a copy sealed for this device; if there is none it
 * tries to make a generation itself, then polls until a copy appears, opens it and hands it to the
 * provider. Loads and rotations run one after another in a queue. A session must be configured
 * first, and each reset raises a revision number by which older work notices that it is out of
 * date.
 */
import { computed, inject, Injectable, InjectionToken, signal } from '@angular/core';
import { KEY_ALGORITHM, KEYRING_SIZE } from '#contract/rules/voice';
import type { OwnKeyCopy } from '#contract/voice';
import { VoiceApi } from '../voice-api';
import { hasServerCode, VoiceError } from '../voice-error';
import { type DeviceIdentity, E2EE_DEVICE_LOADER } from './device-identity';
import type { GenerationKeyProvider } from './generation-key-provider';
import { exportPublicKey, openCopy, sealKey } from './sealing';

const KEY_BYTES = 16;
const TIMEOUT_MS = 15_000;
const POLL_MS = 500;

/** Why a key is made, as the server is told. */
const Reason = { First: 0, MemberJoined: 1, Missing: 2 } as const;
type Reason = (typeof Reason)[keyof typeof Reason];

/** Gives none where the browser has no workers. */
export const E2EE_WORKER_FACTORY = new InjectionToken<() => Worker | null>('E2EE_WORKER_FACTORY', {
  providedIn: 'root',
  factory: () => () =>
    typeof Worker === 'undefined'
      ? null
      : new Worker(new URL('./e2ee-worker', import.meta.url), { type: 'module' }),
});

export const KEY_PROVIDER_FACTORY = new InjectionToken<() => Promise<Pick<GenerationKeyProvider, 'install'>>>(
  'KEY_PROVIDER_FACTORY',
  {
    providedIn: 'root',
    factory: () => async () => {
      // Loaded on first use, which keeps the media client out of the code that is loaded at the
      // start.
      const { GenerationKeyProvider } = await import('./generation-key-provider');
      return new GenerationKeyProvider();
    },
  },
);

const failed = (cause: unknown) => new VoiceError('E2eeInitializationFailed', cause);

/**
 * Gives a call the key that its participants share. One device, the distributor, makes each generation and seals a
 * copy for every other; the server only passes the copies on.
 */
@Injectable({ providedIn: 'root' })
export class VoiceKeyService {
  private readonly api = inject(VoiceApi);
  private readonly loadDevice = inject(E2EE_DEVICE_LOADER);
  private readonly createWorker = inject(E2EE_WORKER_FACTORY);
  private readonly createProvider = inject(KEY_PROVIDER_FACTORY);

  static readonly KEYRING_SIZE = KEYRING_SIZE;

  private readonly _mode = signal('disabled');
  readonly mode = this._mode.asReadonly();
  private readonly _generation = signal(0);
  /** The newest that is installed. */
  readonly generation = this._generation.asReadonly();
  private readonly _active = signal(false);
  readonly active = this._active.asReadonly();
  /**
   * Stays "pending" from the moment encryption is chosen until a key is installed that is as new
   * as any announced.
   */
  readonly indicator = computed(() =>
    this.mode() === 'disabled' ? 'off' : this.active() ? 'on' : 'pending',
  );
  /** The newest that the server has told of. */
  requestedGeneration = 0;

  private device?: Promise<DeviceIdentity>;
  private provider?: Promise<Pick<GenerationKeyProvider, 'install'>>;
  private sessionId: string | null = null;
  private roomId: string | null = null;
  /** What began before a reset comes to nothing. */
  private revision = 0;
  /**
   * Never rejects, so one failed task does not stop those after it.
   */
  private queue: Promise<unknown> = Promise.resolve();

  /**
   * Must come before loadFor or rotateForMemberJoin: work for any session but this one is dropped
   * silently. The mode survives the reset and is set separately.
   */
  configureSession(sessionId: string, roomId: string) {
    this.reset();
    this.sessionId = sessionId;
    this.roomId = roomId;
  }

  setMode(mode: string) {
    this._mode.set(mode);
    if (mode === 'disabled') this._active.set(false);
  }

  async registerDevice(): Promise<DeviceIdentity> {
    const device = await this.findDevice();
    const publicKey = await exportPublicKey(device.keys.publicKey);
    await this.api.registerDeviceKey({ deviceId: device.id, algorithm: KEY_ALGORITHM, publicKey });
    return device;
  }

  /** Installs the newest key from this generation on. */
  loadFor(sessionId: string, minGeneration: number): Promise<void> {
    return this.enqueue(sessionId, () => this.load(sessionId, minGeneration));
  }

  /** Whoever has just come must not be able to read what was said before. */
  rotateForMemberJoin(sessionId: string): Promise<void> {
    return this.enqueue(sessionId, async () => {
      if (this.mode() === 'disabled') return;
      // With 0 as the minimum the server's count decides: a session at generation 4 moves to 5. On
      // a device that is not the distributor nothing comes back, and the new key has to be loaded
      // by another call.
      const generation = await this.distribute(sessionId, 0, Reason.MemberJoined);
      // The maker also gets the key by opening its own sealed copy, so it has to be among the
      // recipients.
      if (generation) await this.load(sessionId, generation);
    });
  }

  onGenerationAnnounced(generation: number) {
    this.requestedGeneration = Math.max(this.requestedGeneration, generation);
    // The old key stays installed; only the indicator changes. Announcements may come out of order
    // or twice, as the highest number counts.
    if (generation > this.generation()) this._active.set(false);
  }

  reset() {
    this.revision++;
    this.sessionId = null;
    this.roomId = null;
    // New work does not wait for tasks of the previous session. Those may still be running, and
    // stop at their next check of the revision.
    this.queue = Promise.resolve();
    this.requestedGeneration = 0;
    // The next session gets a provider with no keys of this one. The device identity is kept,
    // since it does not belong to a call.
    delete this.provider;
    this._active.set(false);
    this._generation.set(0);
  }

  /**
   * The promise itself is kept, so the room and the installing of keys get the same provider even
   * when both ask at once.
   */
  get keyProvider(): Promise<Pick<GenerationKeyProvider, 'install'>> {
    this.provider ??= this.createProvider();
    return this.provider;
  }

  /** What the media client needs to encrypt. */
  async roomOptions() {
    const worker = this.createWorker();
    // Null without a worker; the caller has to treat that as encryption being impossible.
    return worker && { keyProvider: (await this.keyProvider) as GenerationKeyProvider, worker };
  }

  /**
   * The returned promise rejects with E2eeInitializationFailed when the task fails. When the
   * session has changed before its turn comes, it resolves without having done anything.
   */
  private enqueue(sessionId: string, task: () => Promise<void>): Promise<void> {
    const { revision } = this;
    const run = this.queue.then(async () => {
      if (revision !== this.revision || sessionId !== this.sessionId) return;
      try {
        await task();
      } catch (failure) {
        throw failed(failure);
      }
    });
    this.queue = run.catch(() => undefined);
    return run;
  }

  private async load(sessionId: string, minGeneration: number) {
    if (this.mode() === 'disabled') return;
    const { revision } = this;
    const device = await this.findDevice();
    let copies = await this.findCopies(sessionId, minGeneration, device);
    if (!copies.length) copies = await this.waitForCopies(sessionId, minGeneration, device, revision);
    // There is at least one copy here, as waitForCopies gives some or throws; reduce would throw
    // on an empty list.
    const newest = copies.reduce((best, copy) => (copy.generation > best.generation ? copy : best));
    // A key that is already installed, or an older one, is not installed again.
    if (newest.generation <= this.generation()) return;
    const key = await openCopy(newest, device.keys.privateKey);
    // Opening the copy takes time, in which the call may have ended.
    if (revision === this.revision) await this.adopt(newest.generation, key);
  }

  private async findCopies(sessionId: string, minGeneration: number, { id }: DeviceIdentity) {
    const copies = await this.api.myKeys(sessionId, minGeneration);
    return copies.filter(({ recipientDeviceId }) => recipientDeviceId === id);
  }

  /**
   * Makes the key if that falls to this device, which may also happen while it waits: whoever was to make it may
   * have gone.
   */
  private async waitForCopies(
    sessionId: string,
    minGeneration: number,
    device: DeviceIdentity,
    revision: number,
  ): Promise<OwnKeyCopy[]> {
    // A minimum above 0 means that a generation is known to exist or is wanted, yet no copy for
    // this device was found.
    const reason = minGeneration > 0 ? Reason.Missing : Reason.First;
    let hasMadeIt = !!(await this.distribute(sessionId, minGeneration, reason));
    // The clock is read between polls, so requests that take long can carry the wait somewhat past
    // the 15 seconds.
    for (const deadline = Date.now() + TIMEOUT_MS; Date.now() < deadline;) {
      await new Promise(resolve => setTimeout(resolve, POLL_MS));
      if (revision !== this.revision) throw failed('session ended');
      const copies = await this.findCopies(sessionId, minGeneration, device);
      if (copies.length) return copies;
      // Once this device has made a generation it only waits for its copy. Trying again would
      // raise the generation for everybody at each poll.
      hasMadeIt ||= !!(await this.distribute(sessionId, minGeneration, reason));
    }
    throw failed('key distributor did not provide a device copy');
  }

  /** Gives the new generation, or none when another device makes the keys or was faster. */
  private async distribute(
    sessionId: string,
    minGeneration: number,
    reason: Reason,
  ): Promise<number | undefined> {
    const { revision, roomId } = this;
    try {
      const recipients = await this.api.recipientKeys(sessionId);
      const session = roomId && (await this.api.session(roomId));
      // The room may meanwhile hold another session, whose generation count has nothing to do with
      // this one.
      if (!session || session.sessionId !== sessionId || revision !== this.revision) return undefined;
      // One above the server's count, but never below what is asked for: with the server at 4, a
      // minimum of 0 gives 5 and a minimum of 7 gives 7.
      const generation = Math.max(session.keyGeneration + 1, minGeneration);
      const mediaKey = crypto.getRandomValues(new Uint8Array(KEY_BYTES));
      // All get the same key, each sealed separately. If one recipient cannot be served, the whole
      // attempt fails before anything is sent.
      const entries = await Promise.all(recipients.map(recipient => sealKey(mediaKey, recipient)));
      if (revision !== this.revision) return undefined;
      await this.api.distributeKeys(sessionId, { generation, reason, entries });
      return generation;
    } catch (failure) {
      // Being refused for these reasons is normal: the caller goes on polling for the copy that
      // another device makes.
      const isOthersTask = ['Voice.Key.NotDistributor', 'Voice.Key.Stale'].some(code =>
        hasServerCode(failure, code),
      );
      if (isOthersTask) return undefined;
      throw failure;
    }
  }

  private async adopt(generation: number, key: Uint8Array<ArrayBuffer>) {
    const { revision } = this;
    if (key.length !== KEY_BYTES) throw failed('invalid media key size');
    await (await this.keyProvider).install(generation, key);
    // A reset during the installing has already set the signals back to their starting values,
    // which must not be overwritten.
    if (revision !== this.revision) return;
    this._generation.set(generation);
    // If 6 was announced while 5 was being fetched, installing 5 leaves the indicator at
    // "pending".
    this._active.set(generation >= this.requestedGeneration);
  }

  private findDevice(): Promise<DeviceIdentity> {
    this.device ??= this.loadDevice().catch((failure: unknown) => {
      delete this.device; // the next use tries again
      throw failure;
    });
    return this.device;
  }
}
