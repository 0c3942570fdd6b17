import type { VoiceKeyService } from '../keys/voice-key-service';
import { hasServerCode, REPLACED } from '../voice-error';

const RETRY_MS = 2_000;
const RETRIES = 5;

/** The call whose keys are renewed. */
interface EncryptedCall {
  isIn(sessionId: string): boolean;
  isLive(): boolean;
  /** The user's other device has taken the call over. */
  replaced(): void;
}

/** Has new keys made and loaded while a call goes on, and tries again a few times where that fails. */
export class CallKeyRenewal {
  private retries = 0;
  private timer?: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly keys: VoiceKeyService,
    private readonly call: EncryptedCall,
  ) {}

  /** After somebody has come. */
  renew(sessionId: string) {
    this.keys
      .rotateForMemberJoin(sessionId)
      .catch((failure: unknown) => this.retry(sessionId, failure, () => this.renew(sessionId)));
  }

  /** After the server has announced a new key. */
  follow(sessionId: string, generation: number) {
    this.keys.onGenerationAnnounced(generation);
    this.retries = 0;
    this.load(sessionId, generation);
  }

  stop() {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.retries = 0;
  }

  private load(sessionId: string, generation: number) {
    const again = () => this.load(sessionId, this.keys.requestedGeneration);
    this.keys
      .loadFor(sessionId, generation)
      .catch((failure: unknown) => this.retry(sessionId, failure, again));
  }

  private retry(sessionId: string, failure: unknown, again: () => void) {
    if (!this.call.isIn(sessionId)) return;
    if (hasServerCode(failure, REPLACED)) return this.call.replaced();
    if (this.timer || this.retries >= RETRIES) return;
    this.timer = setTimeout(
      () => {
        this.timer = undefined;
        if (this.call.isIn(sessionId) && this.call.isLive()) again();
      },
      RETRY_MS * 2 ** this.retries++,
    );
  }
}
