import { computed, type Signal, signal } from '@angular/core';
import type { VoiceJoin, VoiceParticipantInfo } from '#contract/voice';
import { isPresent } from '../voice-roster';

/** Who is in the call and what the user may do there, as the server tells it. */
export class CallParticipants {
  private readonly _all = signal<VoiceParticipantInfo[]>([]);
  readonly all = this._all.asReadonly();
  readonly me = computed(() => {
    const id = this.join()?.participantId;
    return this.all().find(({ participantId }) => participantId === id);
  });
  readonly permissions = computed(() => {
    const join = this.join();
    const role = this.me()?.role ?? join?.role;
    return {
      canSpeak: !!join && role !== 'listener' && !this.me()?.isForceMuted,
      canModerate: !!join && role === 'moderator',
    };
  });
  /** Since the keys were reset. A new key that was on its way to somebody then is lost. */
  private hasRoster = false;

  constructor(private readonly join: Signal<VoiceJoin | null>) {}

  set(participants: VoiceParticipantInfo[]) {
    this._all.set(participants);
  }

  change(changed: VoiceParticipantInfo) {
    const isSame = (one: VoiceParticipantInfo) => one.participantId === changed.participantId;
    this._all.update(all =>
      all.some(isSame) ? all.map(one => (isSame(one) ? changed : one)) : [...all, changed],
    );
  }

  /** Tells whether somebody has come who has no key yet. */
  takeRoster(participants: VoiceParticipantInfo[]): boolean {
    const before = new Set(this.hasRoster ? this.all().filter(isPresent).map(keyOf) : []);
    const myId = this.join()?.participantId;
    this.hasRoster = true;
    this.set(participants);
    return participants.some(one => one.participantId !== myId && !before.has(keyOf(one)));
  }

  keysWereReset() {
    this.hasRoster = false;
  }
}

const keyOf = ({ participantId, identity }: VoiceParticipantInfo) => `${participantId} ${identity}`;
