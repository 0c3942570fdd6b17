import { isNumber, parseRecord, type StoredRecord, type TimerSnapshot } from './timer-record';

const KEY = 'ketavo.activity-timer.v1';

export interface DeviceStorage {
  read(key: string): string | null;
  write(key: string, value: string): boolean;
  remove(key: string): void;
}

/**
 * The timer's record on the device, which all tabs share. It belongs to the student who used the device last;
 * the records of others are put aside until they come back.
 */
export class TimerStorage {
  savedAt = 0;
  private text: string | null = null;
  private revision = 0;
  private owner: string | null = null;
  /** Another student has signed in, which this tab has yet to hear, or the device was cleared. */
  private isForeign = false;
  /** Nobody has signed in here so far: a running timer is shown, but needs no sign of life from this tab. */
  private isGuest = false;
  private isClosed = false;

  constructor(private readonly storage: DeviceStorage) {}

  /** For a student who is signed in. Gives whether the record at hand is theirs. */
  claim(owner: string): boolean {
    const isTheirs = this.owner === owner && !this.isForeign;
    if (isTheirs) this.isGuest = false;
    return isTheirs;
  }

  /** Takes out the record of this student, or whichever is there while nobody is signed in. */
  open(owner: string | null): StoredRecord | null {
    const text = this.storage.read(KEY);
    const lastOwner = parseRecord(text)?.owner;
    const isOthers = typeof lastOwner === 'string' && lastOwner !== owner;
    this.isForeign = false;
    this.isGuest = !owner;
    if (!owner || (text && !isOthers)) return this.take(text, owner);

    const own = this.storage.read(asideKey(owner));
    if (!text && !own) return this.take(null, owner);
    if (text && isOthers) {
      this.storage.remove(KEY); // makes room, should there be none
      this.storage.write(asideKey(lastOwner), text);
    }
    const next = own ?? JSON.stringify({ savedAt: 0, owner }); // tells other tabs whose device it is now
    this.storage.write(KEY, next);
    this.storage.remove(asideKey(owner));
    return this.take(next, owner);
  }

  /** The record, if another tab has changed it since the last look. */
  readChange(): StoredRecord | null {
    const text = this.storage.read(KEY);
    if (text === this.text) return null;
    // What another tab had still written while the device was being cleared must not come back.
    if (text === null && this.isGuest) this.isForeign = true;
    const record = parseRecord(text);
    if (!record) return null;
    this.isForeign = this.owner !== null && typeof record.owner === 'string' && record.owner !== this.owner;
    if (this.isForeign) return null;
    if (!isNumber(record.revision) || record.revision > this.revision) return this.take(text, this.owner);
    // A tick of another tab may have come in between and put back what it knew.
    if (record.revision < this.revision && this.text) this.storage.write(KEY, this.text);
    return null;
  }

  /** Without `isChange` only time has passed. */
  write(state: Omit<TimerSnapshot, 'revision' | 'owner'>, isChange: boolean) {
    this.savedAt = state.savedAt;
    if (this.isForeign || this.isClosed || (this.isGuest && !isChange)) return;
    if (isChange) this.revision++;
    const record: TimerSnapshot = { ...state, revision: this.revision, owner: this.owner };
    this.text = JSON.stringify(record);
    this.storage.write(KEY, this.text);
  }

  /** Nothing is written any more. */
  close() {
    this.isClosed = true;
  }

  private take(text: string | null, owner: string | null): StoredRecord | null {
    const record = parseRecord(text);
    this.text = text;
    this.revision = isNumber(record?.revision) ? record.revision : 0;
    this.owner = owner ?? (typeof record?.owner === 'string' ? record.owner : null);
    return record;
  }
}

const asideKey = (owner: string) => `${KEY}.${owner}`;
