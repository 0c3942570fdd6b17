import { inject, signal } from '@angular/core';
import { IS_NATIVE_VOICE, VOICE_NATIVE } from '../device/voice-plugin';
import { VoiceMediaEngine } from '../media/voice-media-engine';
import { VoiceCallState } from '../voice-call-state';
import { VoiceSignaling } from '../voice-signaling';
import type { RecoveryTarget } from './call-recovery';

interface SessionWithAudio {
  canSpeak(): boolean;
  /** Changes when the call ends. */
  run(): object;
  /** The call while it is joined again after a loss: it comes back as the user last wanted it. */
  dropped(): RecoveryTarget | null;
}

/** The user's microphone, with push-to-talk, and loudspeaker. Make it where you may inject. */
export class CallAudio {
  private readonly engine = inject(VoiceMediaEngine);
  private readonly native = inject(VOICE_NATIVE);
  private readonly isNative = inject(IS_NATIVE_VOICE);
  private readonly signaling = inject(VoiceSignaling);
  private readonly call = inject(VoiceCallState);

  readonly muted = signal(true);
  /** In browsers: whether the others are heard at all. */
  readonly speakerphone = signal(!this.isNative);
  readonly pttEnabled = signal(false);
  readonly pttHeld = signal(false);
  /** One change after the other, so that the last one counts. */
  private microphone: Promise<unknown> = Promise.resolve();

  constructor(private readonly session: SessionWithAudio) {}

  /** Does nothing for whoever may not speak. */
  async setMuted(muted: boolean) {
    if (!muted && !this.session.canSpeak()) return;
    if (muted) this.pttHeld.set(false); // whoever closed the microphone
    const dropped = this.session.dropped();
    if (dropped) dropped.muted = muted;
    const run = this.session.run();
    const change = this.microphone.then(async () => {
      if (run !== this.session.run()) return;
      await this.native.setMute({ mute: muted });
      await this.engine.setTrackEnabled(!muted);
      if (run !== this.session.run()) return;
      this.muted.set(muted);
      this.call.muted.set(muted);
      void this.signaling.participantUpdate({ muted }).catch(() => undefined);
    });
    this.microphone = change.catch(() => undefined);
    await change;
  }

  toggleMute(): Promise<void> {
    return this.setMuted(!(this.session.dropped()?.muted ?? this.muted()));
  }

  async setPttMode(on: boolean) {
    this.pttEnabled.set(on);
    const dropped = this.session.dropped();
    if (dropped) dropped.ptt = on;
    if (on) await this.setMuted(true);
  }

  /** Letting go of a button that nobody holds leaves the microphone as it is: another button may have opened it. */
  async setPttHeld(held: boolean) {
    if (held === this.pttHeld() || !this.pttEnabled() || !this.session.canSpeak()) return;
    if (held) this.pttHeld.set(true);
    await this.setMuted(!held);
  }

  async setSpeakerphone(on: boolean) {
    if (this.isNative) {
      const { speakerphone } = await this.native.setSpeakerphone({ enabled: on });
      this.speakerphone.set(speakerphone);
    } else {
      await this.engine.setPlaybackEnabled(on);
      this.speakerphone.set(on);
    }
    const dropped = this.session.dropped();
    if (dropped) dropped.speakerphone = this.speakerphone();
  }
}
