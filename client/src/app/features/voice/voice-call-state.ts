import { computed, inject, Injectable, signal } from '@angular/core';
import { LIVE_CALL } from '#app/core/phone/live-call';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';

/** What the rest of the app can do with a call, without loading what it is made of. */
export interface VoiceCallOps {
  leave(reason: string): Promise<void>;
  toggleMute(): Promise<void>;
}

/** The call as the rest of the app sees it. It goes on while the user moves between screens. */
@Injectable({ providedIn: 'root' })
export class VoiceCallState {
  readonly roomId = signal<string | null>(null);
  readonly roomTitle = signal('ویس چت اتاق');
  readonly live = signal(false);
  readonly muted = signal(true);
  /** Unless a moderator has muted the user. */
  readonly canSpeak = signal(true);
  private readonly _mutePending = signal(false);
  readonly mutePending = this._mutePending.asReadonly();
  /** The user is. */
  readonly speaking = signal(false);
  readonly participants = signal(0);
  /** The page of the call is on screen. */
  readonly pageAttached = signal(false);
  readonly notice = signal<string | null>(null);
  readonly minimized = computed(() => this.live() && !this.pageAttached());

  private ops: VoiceCallOps | null = null;

  constructor() {
    inject(SignOutHooks).register(() => this.leave('signout'));
    inject(LIVE_CALL).set(this);
  }

  attach(ops: VoiceCallOps) {
    this.ops = ops;
  }

  describe(roomId: string, title?: string | null) {
    this.roomId.set(roomId);
    if (title) this.roomTitle.set(title);
    this.notice.set(null);
  }

  clear(notice: string | null = null) {
    this.live.set(false);
    this.roomId.set(null);
    this.speaking.set(false);
    this.muted.set(true);
    this.participants.set(0);
    this.notice.set(notice);
  }

  dismissNotice() {
    this.notice.set(null);
  }

  async leave(reason: string) {
    await this.ops?.leave(reason).catch(() => undefined);
  }

  async toggleMute() {
    if (!this.ops || this.mutePending()) return;
    this._mutePending.set(true);
    try {
      await this.ops.toggleMute();
    } catch {
      this.notice.set('تغییر وضعیت میکروفن ممکن نشد. دوباره تلاش کنید.');
    } finally {
      this._mutePending.set(false);
    }
  }

  backEndsCall(): boolean {
    return this.live() && this.pageAttached();
  }
}
