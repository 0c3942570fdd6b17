/*
 * Turns hub events into actions on the current call: its participants, keys and path are updated,
 * or it is muted, joined again or left. Events enter through take(), which drops them while there
 * is no join or when they name another session. Whenever the participants change here, the user's
 * own entry is judged again, so a removal or forced mute works whichever event brought it.
 */
import { inject, type Signal } from '@angular/core';
import type { VoiceJoin, VoiceParticipantInfo } from '#contract/voice';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { VoicePathMonitor } from '../path/voice-path-monitor';
import { REPLACED } from '../voice-error';
import { type VoiceHubEvent, VoiceSignaling } from '../voice-signaling';
import type { CallKeyRenewal } from './call-key-renewal';
import type { CallParticipants } from './call-participants';

interface CallWithEvents {
  join: Signal<VoiceJoin | null>;
  participants: CallParticipants;
  keyRenewal: CallKeyRenewal;
  muted: Signal<boolean>;
  mute(): void;
  /** Joins it again. */
  recover(): void;
  eject(reason: string): void;
}

/** What follows from what the server tells of the call. Make it where you may inject. */
export class CallEvents {
  private readonly signaling = inject(VoiceSignaling);
  private readonly path = inject(VoicePathMonitor);
  private readonly user = inject(AuthSessionService).user;

  constructor(private readonly call: CallWithEvents) {}

  take(event: VoiceHubEvent) {
    const join = this.call.join();
    if (!join) return;
    const [name] = event;
    if (name === 'VoiceSessionState') {
      const [, session, migrating] = event;
      if (session.sessionId !== join.sessionId) return;
      this.signaling.updateEpoch(session.epoch);
      this.path.applyServerStatus(session.status, session.scope, migrating);
      this.takeParticipants(session.participants);
      // Acknowledged only after the new epoch, status and participants have been applied. Nothing
      // waits for it, and a failure is swallowed.
      if (migrating) void this.path.acknowledgeMigration(true).catch(() => undefined);
      return;
    }
    if (name === 'VoiceError') {
      const [, sessionId, code] = event;
      // An error that names no session is taken to concern this call.
      if (!sessionId || sessionId === join.sessionId) this.onServerError(code);
      return;
    }
    // The events left all carry their session id in second place, so one check covers the whole
    // switch.
    if (event[1] !== join.sessionId) return;
    switch (name) {
      case 'VoiceRoster':
        return this.onRoster(join.sessionId, event[2]);
      case 'VoiceParticipant':
        this.call.participants.change(event[2]);
        return this.applyModeration();
      case 'VoiceKeyGeneration':
        return this.call.keyRenewal.follow(join.sessionId, event[2]);
      case 'VoiceRemoved':
        // Only the user's own removal ends the call; that of others changes nothing here.
        if (event[2] === this.user()?.id) this.call.eject(event[3]);
        return;
      case 'VoiceSessionEnded':
        // A session that timed out is joined again; any other reason ends the call and is passed
        // on.
        if (event[2] === 'timeout') this.call.recover();
        else this.call.eject(event[2]);
    }
  }

  takeParticipants(participants: VoiceParticipantInfo[]) {
    this.call.participants.set(participants);
    this.applyModeration();
  }

  private onServerError(code: string) {
    // A takeover or a ban ends the call, while a lost place in it is worth joining again. Other
    // codes leave the call as it is.
    if (code === REPLACED) this.call.eject('transferred');
    else if (code === 'VoiceSession.NotAParticipant') this.call.recover();
    else if (code === 'Voice.Banned' || code === 'Voice.Room.NotAccessible') this.call.eject(code);
  }

  private onRoster(sessionId: string, participants: VoiceParticipantInfo[]) {
    // takeRoster compares the new list with the one held so far, so nothing may store the new list
    // before it. The first roster after a key reset counts everybody but the user as a newcomer.
    const hasNewcomer = this.call.participants.takeRoster(participants);
    this.applyModeration();
    // The join is read again because applyModeration() may just have ejected the user, and a call
    // that is over needs no new keys.
    if (hasNewcomer && this.call.join()) this.call.keyRenewal.renew(sessionId);
  }

  /** What a moderator, or the user's other device, has done to the user. */
  private applyModeration() {
    const me = this.call.participants.me();
    if (!me) return;
    // The entry is found by participant id, so a different identity on it means another device
    // holds the place. This comes first, so that such a device is told of a transfer even if the
    // entry is also marked removed. Muting is skipped when already muted, so repeated rosters
    // don't send it again.
    if (me.identity !== this.call.join()?.identity) this.call.eject('transferred');
    else if (me.status === 'removed') this.call.eject('kicked');
    else if ((me.isForceMuted || me.role === 'listener') && !this.call.muted()) this.call.mute();
  }
}
