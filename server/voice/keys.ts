import { createPublicKey } from 'node:crypto';
import { KEY_ALGORITHM, KEYRING_SIZE } from '#contract/rules/voice';
import type {
  DeviceKeyRequest,
  KeyDistribution,
  KeyRecipient,
  OwnKeyCopy,
  SealedKeyEntry,
} from '#contract/voice';
import type { Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { callerIn, type Device, lockSession, publish } from './calls';
import { HEARTBEAT_SECONDS } from './joining';

/** Which of a user's devices is in a call isn't known, so the latest get a copy each. */
const DEVICES = 3;
/** Whoever makes the keys and misses a heartbeat loses the task to the first who needs a key. */
const DISTRIBUTOR_TIMEOUT_MS = HEARTBEAT_SECONDS * 1000 + 3_000;

/** Part of every join, and no error: with another status browsers would log one for each who comes. */
const notDistributor = () =>
  new Refusal(200, 'Voice.Key.NotDistributor', 'کلید این گفتگو را دستگاه دیگری می‌سازد.');

/** One bad key would keep everybody in the call from getting theirs. */
export async function registerDevice(sql: Sql, userId: string, key: DeviceKeyRequest, now: Date) {
  if (key.algorithm !== KEY_ALGORITHM || !isP256(key.publicKey)) {
    throw new Refusal(400, 'Voice.DeviceKey.Invalid', 'کلید این دستگاه درست نیست.');
  }
  const entry = { ...key, userId, registeredAt: now };
  await sql`
    insert into voice.device_keys ${sql(entry)}
    on conflict (user_id, device_id) do update set ${sql(entry, 'algorithm', 'publicKey', 'registeredAt')}`;
  await sql`
    delete from voice.device_keys where user_id = ${userId} and device_id in (
      select device_id from voice.device_keys
      where user_id = ${userId} order by registered_at desc offset ${DEVICES})`;
}

function isP256(publicKey: string): boolean {
  try {
    const key = createPublicKey({ key: Buffer.from(publicKey, 'base64'), format: 'der', type: 'spki' });
    return key.asymmetricKeyDetails?.namedCurve === 'prime256v1';
  } catch {
    return false;
  }
}

/** For whom the next key is to be sealed: told only to the one device that makes it. */
export async function listRecipients(sql: Sql, device: Device, now: Date): Promise<KeyRecipient[]> {
  const { sessionId } = device;
  return sql.begin(async tx => {
    const session = await lockSession(tx, sessionId);
    const { id } = await callerIn(tx, device);
    if (session.distributorId !== id) {
      const heardLast = new Date(now.getTime() - DISTRIBUTOR_TIMEOUT_MS);
      const { count: isThere } = await tx`
        select from voice.participants
        where id = ${session.distributorId} and status = 'joined' and seen_at > ${heardLast}`;
      if (isThere) throw notDistributor();
      await tx`update voice.sessions set distributor_id = ${id} where id = ${sessionId}`;
    }
    return tx<KeyRecipient[]>`
      select device_keys.user_id, device_id, algorithm, public_key
      from voice.participants join voice.device_keys using (user_id)
      where session_id = ${sessionId} and status = 'joined'`;
  });
}

/** Keeps the copies of a new key, which nobody but their recipients can open, and tells everybody of it. */
export async function distributeKey(sql: Sql, device: Device, { generation, entries }: KeyDistribution) {
  const { sessionId } = device;
  await sql.begin(async tx => {
    const session = await lockSession(tx, sessionId);
    const { id } = await callerIn(tx, device);
    if (session.distributorId !== id) throw notDistributor();
    const { keyGeneration, announcedGeneration } = session;
    const isNext =
      generation > keyGeneration && generation <= Math.max(keyGeneration, announcedGeneration) + 1;
    if (!isNext) throw new Refusal(409, 'Voice.Key.Stale', 'کلید تازه‌تری برای این گفتگو هست.');

    const column = (name: keyof SealedKeyEntry) => entries.map(entry => entry[name]);
    await tx`delete from voice.key_copies where session_id = ${sessionId}`;
    await tx`
      insert into voice.key_copies
      select distinct on (user_id, device_id)
        ${sessionId}::uuid, user_id, device_id, ${generation}::int, ephemeral_public_key, nonce, wrapped_key
      from unnest(
          ${column('recipientUserId')}::uuid[], ${column('recipientDeviceId')}::uuid[],
          ${column('ephemeralPublicKeyBase64')}::text[], ${column('nonceBase64')}::text[],
          ${column('wrappedKeyBase64')}::text[]
        ) as copies (user_id, device_id, ephemeral_public_key, nonce, wrapped_key)
        join voice.participants using (user_id)
      where session_id = ${sessionId} and status = 'joined'`;
    await tx`
      update voice.sessions
      set key_generation = ${generation}, announced_generation = ${Math.max(generation, announcedGeneration)}
      where id = ${sessionId}`;
    await publish(tx, sessionId, 'VoiceKeyGeneration', sessionId, generation, generation % KEYRING_SIZE);
  });
}

export async function listOwnCopies(sql: Sql, device: Device, minGeneration: number): Promise<OwnKeyCopy[]> {
  await callerIn(sql, device);
  return sql<OwnKeyCopy[]>`
    select generation, device_id as recipient_device_id, ephemeral_public_key, nonce, wrapped_key
    from voice.key_copies
    where session_id = ${device.sessionId} and user_id = ${device.userId} and generation >= ${minGeneration}`;
}
