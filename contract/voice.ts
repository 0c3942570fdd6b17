import * as z from 'zod';
import { BAN_MINUTES } from './rules/room';
import type { VoiceModerationAction } from './rules/voice';

export type VoiceRole = 'moderator' | 'speaker' | 'listener';

export const VoiceJoinRequest = z.object({
  capabilities: z.array(z.string().max(40)).max(40),
  /** Of the control frames. */
  minVersion: z.int(),
  maxVersion: z.int(),
  preferredScope: z.string().max(20).nullish(),
  /** Both when a dropped call is joined again. */
  resumeIdentity: z.uuid().optional(),
  resumeSessionId: z.uuid().optional(),
});
export type VoiceJoinRequest = z.infer<typeof VoiceJoinRequest>;

export interface VoiceIceServer {
  urls: string[];
  username?: string;
  credential?: string;
}

export interface VoiceAudio {
  /** Bits per second. */
  maxAverageBitrate: number;
  useDtx: boolean;
  stereo: boolean;
}

/** Where the sound goes. */
export interface VoiceGrant {
  /** May be relative to the host of the API. */
  url: string;
  token: string;
  /** "domestic" or any other value, which counts as global. */
  scope: string;
}

export interface VoiceJoinedRoom {
  title: string;
  /** Its people push to talk. */
  pttEnabled: boolean;
}

export interface VoiceJoin {
  sessionId: string;
  /** Of this device in the session. */
  identity: string;
  /** Of the user in the session. */
  participantId: string;
  /** Control frames are ordered within one. */
  epoch: number;
  role: VoiceRole;
  room: VoiceJoinedRoom;
  /** "disabled", or anything else for sound that is encrypted from end to end. */
  e2eeMode: string;
  protocol: { capabilities: string[]; heartbeatIntervalSeconds: number };
  sfu: VoiceGrant;
  iceServers: VoiceIceServer[];
  audio: VoiceAudio;
}

export interface VoiceParticipantInfo {
  participantId: string;
  identity: string;
  userId: string;
  displayName: string;
  role: VoiceRole;
  /** "left" and "removed" hide the participant. */
  status: string;
  isMuted: boolean;
  /** By a moderator. */
  isForceMuted: boolean;
}

export interface VoiceSessionInfo {
  sessionId: string;
  epoch: number;
  /** Of the path that the sound takes. */
  status: string;
  scope: string;
  /** Of the newest key whose copies the server holds; 0 before the first. */
  keyGeneration: number;
  participants: VoiceParticipantInfo[];
}

const participantId = z.uuid('این عضو پیدا نشد.');
export const VoiceModerationRequest = z.discriminatedUnion('action', [
  z.object({ participantId, action: z.literal([0, 1, 2, 4]) }),
  z.object({
    participantId,
    action: z.literal(3),
    durationMinutes: z.literal(BAN_MINUTES, 'مدت محرومیت درست نیست.'),
  }),
]);
export interface VoiceModerationRequest {
  participantId: string;
  action: VoiceModerationAction;
  durationMinutes?: number;
}

/** In base64, with padding. */
const bytes = (most: number) => z.base64().min(4).max(most);

export const DeviceKeyRequest = z.object({
  deviceId: z.uuid(),
  algorithm: z.string().max(40),
  /** SubjectPublicKeyInfo. */
  publicKey: bytes(400),
});
export type DeviceKeyRequest = z.infer<typeof DeviceKeyRequest>;

/** A device for which the key of the call is to be sealed. */
export interface KeyRecipient extends DeviceKeyRequest {
  userId: string;
}

const SealedKeyEntry = z.object({
  recipientUserId: z.uuid(),
  recipientDeviceId: z.uuid(),
  /** SubjectPublicKeyInfo of a key pair made for this copy alone. */
  ephemeralPublicKeyBase64: bytes(400),
  nonceBase64: bytes(16),
  /** With its authentication tag. */
  wrappedKeyBase64: bytes(100),
});
export type SealedKeyEntry = z.infer<typeof SealedKeyEntry>;

export const KeyDistribution = z.object({
  generation: z.int().min(1).max(1_000_000_000),
  /** 0 for the first key, 1 for a newcomer, 2 for a generation that nobody had. */
  reason: z.literal([0, 1, 2]),
  entries: z.array(SealedKeyEntry).max(200),
});
export type KeyDistribution = z.infer<typeof KeyDistribution>;

export interface OwnKeyCopy {
  generation: number;
  recipientDeviceId: string;
  ephemeralPublicKey: string;
  nonce: string;
  wrappedKey: string;
}

export const OwnKeysQuery = z.object({ minGeneration: z.coerce.number().int().min(0).max(1_000_000_000) });
export interface OwnKeysQuery {
  minGeneration: number;
}

export const VoiceAddress = z.object({ id: z.uuid() });

/** Those about a session carry the caller's identity in it, in the header X-Voice-Identity. */
export interface VoiceEndpoints {
  'POST /voice/rooms/:id/join': { body: VoiceJoinRequest; reply: VoiceJoin };
  'GET /voice/rooms/:id/session': { reply: VoiceSessionInfo | null };
  'POST /voice/sessions/:id/leave': { body: Record<string, never>; reply: void };
  'POST /voice/sessions/:id/end': { body: Record<string, never>; reply: void };
  'POST /voice/sessions/:id/moderate': { body: VoiceModerationRequest; reply: void };
  'POST /voice/keys/device': { body: DeviceKeyRequest; reply: void };
  'GET /voice/sessions/:id/keys/recipients': { reply: KeyRecipient[] };
  'POST /voice/sessions/:id/keys': { body: KeyDistribution; reply: void };
  'GET /voice/sessions/:id/keys/mine': { query: OwnKeysQuery; reply: OwnKeyCopy[] };
}

/** What the hub /hubs/voice tells, by event. */
export interface VoiceHubEvents {
  /** Everybody, when somebody has come. Whoever hands out the keys makes a new one. */
  VoiceRoster: [sessionId: string, participants: VoiceParticipantInfo[]];
  VoiceSessionState: [session: VoiceSessionInfo, migrating: boolean];
  VoiceParticipant: [sessionId: string, participant: VoiceParticipantInfo];
  /** There is a newer key, or one has to be made. */
  VoiceKeyGeneration: [sessionId: string, generation: number, keyIndex: number];
  VoiceRemoved: [sessionId: string, userId: string, reason: string];
  /** "ended" by a moderator. */
  VoiceSessionEnded: [sessionId: string, reason: string];
  VoiceHeartbeatAck: [sessionId: string, sequence: number, serverUnixMs: number];
  VoiceError: [sessionId: string | null, code: string, description: string];
}

/** What the clients call. */
export interface VoiceHubMethods {
  Attach(sessionId: string, identity: string): void;
  Detach(sessionId: string): void;
  /** A control frame as JSON text. */
  Send(frame: string): void;
}

/** What a client tells the server during a call. */
export const ControlFrame = z.object({
  /** Version of the protocol. */
  v: z.int(),
  t: z.string().max(40),
  /** The session. */
  sid: z.uuid(),
  ep: z.int().min(0),
  /** Rises within an epoch. */
  seq: z.int().min(1),
  /** Time of sending, in epoch milliseconds. */
  ts: z.number(),
  b: z.record(z.string(), z.unknown()),
});
export type ControlFrame = z.infer<typeof ControlFrame>;
