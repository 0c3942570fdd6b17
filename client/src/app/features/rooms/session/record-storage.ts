import { roomSessionKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';

const RECORD_ID = /^[\w-]{1,64}$/;

/** A study record that the server has not yet been told to end. */
export interface KeptRecord {
  id: string;
  userId: string;
  /** Counted so far. */
  seconds: number;
}

/** The open study records of all tabs and users of this device, so that a crash loses no time. */
export const recordStorage = {
  read(): KeptRecord[] {
    const kept = storage.readJson(roomSessionKey);
    return Array.isArray(kept) ? kept.flatMap(toRecord) : [];
  },
  /** In place of what was kept of the same record. */
  put(record: KeptRecord) {
    write([...others(record.id), record]);
  },
  remove(id: string) {
    write(others(id));
  },
};

const others = (id: string) => recordStorage.read().filter(record => record.id !== id);

function write(records: KeptRecord[]) {
  if (records.length) storage.write(roomSessionKey, JSON.stringify(records));
  else storage.remove(roomSessionKey);
}

function toRecord(kept: unknown): KeptRecord[] {
  const { id, userId, seconds } = Object(kept) as Partial<Record<keyof KeptRecord, unknown>>;
  if (typeof id !== 'string' || !RECORD_ID.test(id) || typeof userId !== 'string') return [];
  const counted = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds as number)) : 0;
  return [{ id, userId, seconds: counted }];
}
