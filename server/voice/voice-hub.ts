import * as z from 'zod';
import { KEYRING_SIZE, FRAME_LIMIT, FRAME_VERSION } from '#contract/rules/voice';
import { ControlFrame } from '#contract/voice';
import type { Sql } from '../core/database';
import { type HubConnection, type HubRules, method } from '../core/hub-connection';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import {
  callerIn,
  type Device,
  endParticipation,
  listParticipants,
  lockOpenSession,
  notInCall,
  publishParticipant,
} from './calls';

interface Attached {
  sessionId: string;
  identity: string;
  /** The epoch and number of the last control frame. */
  last: [epoch: number, sequence: number];
}

/** Each connection belongs to at most one call, as one device in it. */
export const voiceHub = ({ sql, now }: Context): HubRules => {
  const attached = new WeakMap<HubConnection, Attached>();
  const detach = (caller: HubConnection) => {
    const place = attached.get(caller);
    attached.delete(caller);
    for (const group of place ? [place.sessionId, place.identity] : []) caller.leave(group);
  };
  const frames = new Frames(sql, now);

  return {
    methods: {
      Attach: method([z.uuid(), z.uuid()], async (caller, sessionId, identity) => {
        await frames.hear(caller.userId, { sessionId, identity });
        detach(caller);
        attached.set(caller, { sessionId, identity, last: [0, 0] });
        caller.join(sessionId);
        caller.join(identity);
        // Whatever was told while it was away.
        const [session] = await sql<[{ announcedGeneration: number }?]>`
          select announced_generation from voice.sessions where id = ${sessionId}`;
        caller.sendEvent('VoiceRoster', sessionId, await listParticipants(sql, sessionId));
        const generation = session?.announcedGeneration;
        if (generation) {
          caller.sendEvent('VoiceKeyGeneration', sessionId, generation, generation % KEYRING_SIZE);
        }
      }),
      Detach: method([z.uuid()], caller => detach(caller)),
      Send: method([z.string()], async (caller, text) => {
        const place = attached.get(caller);
        try {
          await frames.receive(caller, place, text);
        } catch (error) {
          if (!(error instanceof Refusal)) throw error;
          caller.sendEvent('VoiceError', place?.sessionId ?? null, error.code, error.message);
        }
      }),
    },
  };
};

const MutedBody = z.object({ muted: z.boolean() });

const refuse = (code: string) => new Refusal(400, `Voice.Protocol.${code}`, 'پیام‌های گفتگو درست نیست.');

/** What devices tell during a call, besides the sound. */
class Frames {
  constructor(
    private readonly sql: Sql,
    private readonly now: () => Date,
  ) {}

  async receive(caller: HubConnection, place: Attached | undefined, text: string) {
    if (Buffer.byteLength(text) > FRAME_LIMIT) throw refuse('TooLarge');
    const frame = readFrame(text);
    if (!place || frame.sid !== place.sessionId) throw notInCall();
    if (frame.v !== FRAME_VERSION) throw refuse('Version');
    const [epoch, sequence] = place.last;
    if (frame.ep < epoch || (frame.ep === epoch && frame.seq <= sequence)) throw refuse('Replay');
    place.last = [frame.ep, frame.seq];

    const { userId } = caller;
    switch (frame.t) {
      case 'kvcp.heartbeat':
        await this.hear(userId, place);
        return caller.sendEvent('VoiceHeartbeatAck', place.sessionId, frame.seq, this.now().getTime());
      case 'kvcp.participant.update':
        return this.setMuted(userId, place, frame.b);
      case 'kvcp.bye':
        return leaveCall(this.sql, { userId, ...place }, this.now());
      // Reports about the path of the sound: there is one path, and nothing of a call is kept.
      case 'kvcp.path.report':
      case 'kvcp.path.state':
      case 'kvcp.migrate.ack':
        return;
      default:
        throw refuse('Malformed');
    }
  }

  /** Whoever is not heard for a while has lost their place: see upkeep.ts. */
  async hear(userId: string, { sessionId, identity }: Pick<Attached, 'sessionId' | 'identity'>) {
    const { count: isThere } = await this.sql`
      update voice.participants set seen_at = ${this.now()}, is_heard = true
      where session_id = ${sessionId} and user_id = ${userId} and identity = ${identity} and status = 'joined'`;
    if (!isThere) await callerIn(this.sql, { userId, sessionId, identity }); // says why
  }

  private async setMuted(userId: string, { sessionId, identity }: Attached, body: unknown) {
    const { data } = MutedBody.safeParse(body);
    if (!data) throw refuse('Malformed');
    await this.sql.begin(async tx => {
      if (!(await lockOpenSession(tx, sessionId))) return;
      const { id } = await callerIn(tx, { userId, sessionId, identity });
      const { count: isNew } = await tx`
        update voice.participants set is_muted = ${data.muted}
        where id = ${id} and is_muted <> ${data.muted} and (${data.muted} or not is_force_muted)`;
      if (isNew) await publishParticipant(tx, { sessionId, participantId: id });
    });
  }
}

/** A device that has left already, or was replaced by another, changes nothing. */
export async function leaveCall(sql: Sql, device: Device, now: Date) {
  await sql.begin(async tx => {
    const session = await lockOpenSession(tx, device.sessionId);
    const isThere = await callerIn(tx, device).catch(() => undefined);
    if (session && isThere) await endParticipation(tx, session, device.userId, now);
  });
}

function readFrame(text: string): ControlFrame {
  try {
    return ControlFrame.parse(JSON.parse(text));
  } catch {
    throw refuse('Malformed');
  }
}
