/** What a dropped call needs to be joined again. */
export interface RecoveryTarget {
  roomId: string;
  sessionId: string;
  identity: string;
  muted: boolean;
  speakerphone: boolean;
  ptt: boolean;
}

const FIRST_PAUSE_MS = 1_000;
const PAUSE_STEP_MS = 8_000;
const LONGEST_PAUSE_MS = 30_000;

/** Has a dropped call joined again, with growing pauses, until that works or the call is given up. */
export class CallRecovery {
  private _target: RecoveryTarget | null = null;
  private _isTrying = false;
  private tries = 0;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly rejoin: (target: RecoveryTarget) => Promise<unknown>) {}

  /** Null while no call is to be recovered. */
  get target(): RecoveryTarget | null {
    return this._target;
  }

  get isTrying(): boolean {
    return this._isTrying;
  }

  begin(target: RecoveryTarget) {
    this._target = target;
    this.schedule(FIRST_PAUSE_MS);
  }

  /** Something has changed for the better: the next try needs no pause. */
  retryNow() {
    this.schedule(0);
  }

  /** The call is back, or nobody wants it any more. */
  end() {
    clearTimeout(this.timer);
    this._target = null;
    this.tries = 0;
  }

  private schedule(pause: number) {
    if (!this.target || this.isTrying) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.try(), pause);
  }

  private async try() {
    if (!this.target) return;
    this._isTrying = true;
    this.tries++;
    await this.rejoin(this.target);
    this._isTrying = false;
    this.schedule(Math.min(LONGEST_PAUSE_MS, PAUSE_STEP_MS * this.tries));
  }
}
