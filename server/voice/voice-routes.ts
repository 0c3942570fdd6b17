import type { FastifyRequest } from 'fastify';
import * as z from 'zod';
import {
  DeviceKeyRequest,
  KeyDistribution,
  OwnKeysQuery,
  VoiceAddress,
  type VoiceEndpoints,
  VoiceJoinRequest,
  VoiceModerationRequest,
} from '#contract/voice';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { Context } from '../subsystem';
import { requireMembership } from '../rooms/access';
import { whenEjected } from '../rooms/ejections';
import { refusalToCall } from './access';
import { type Device, endSession, findSession, endParticipation, lockOpenSession } from './calls';
import { joinCall } from './joining';
import { distributeKey, listOwnCopies, listRecipients, registerDevice } from './keys';
import { endCall, moderate } from './moderation';
import { leaveCall } from './voice-hub';

const params = VoiceAddress;
const body = z.object({});

export function voiceRoutes(api: Api, context: Context) {
  const { sql, now } = context;
  const stop = whenEjected(async (tx, { roomId, userId }) => {
    const [open] = await tx<[{ id: string }?]>`
      select id from voice.sessions where room_id = ${roomId} and ended_at is null`;
    const session = open && (await lockOpenSession(tx, open.id));
    if (!session) return;
    if (userId === null) await endSession(tx, session, now(), 'host');
    else {
      const { refusal } = await refusalToCall(tx, { userId, roomId }, now());
      await endParticipation(tx, session, userId, now(), refusal?.code);
    }
  });
  api.addHook('onClose', async () => stop());

  const serve = endpoints<VoiceEndpoints>(api);
  serve('POST /voice/rooms/:id/join', { params, body: VoiceJoinRequest }, ({ userId, params, body }) =>
    joinCall(context, { userId, roomId: params.id }, body),
  );
  serve('GET /voice/rooms/:id/session', { params }, async ({ userId, params }) => {
    await requireMembership(sql, { userId, roomId: params.id }, now());
    return findSession(sql, params.id);
  });
  serve('POST /voice/sessions/:id/leave', { params, body }, request =>
    leaveCall(sql, deviceOf(request), now()),
  );
  serve('POST /voice/sessions/:id/end', { params, body }, request => endCall(sql, deviceOf(request), now()));
  serve('POST /voice/sessions/:id/moderate', { params, body: VoiceModerationRequest }, request =>
    moderate(sql, deviceOf(request), request.body, now()),
  );

  serve('POST /voice/keys/device', { body: DeviceKeyRequest }, ({ userId, body }) =>
    registerDevice(sql, userId, body, now()),
  );
  serve('GET /voice/sessions/:id/keys/recipients', { params }, request =>
    listRecipients(sql, deviceOf(request), now()),
  );
  const bodyLimit = 200 * 1024; // a copy for each device in the call
  serve('POST /voice/sessions/:id/keys', { params, body: KeyDistribution, bodyLimit }, request =>
    distributeKey(sql, deviceOf(request), request.body),
  );
  serve('GET /voice/sessions/:id/keys/mine', { params, query: OwnKeysQuery }, request =>
    listOwnCopies(sql, deviceOf(request), request.query.minGeneration),
  );
}

function deviceOf({
  userId,
  params: { id: sessionId },
  headers,
}: Pick<FastifyRequest, 'userId' | 'headers'> & { params: { id: string } }): Device {
  const identity = headers['x-voice-identity'];
  return { userId, sessionId, identity: typeof identity === 'string' ? identity : undefined };
}
