import { signal } from '@angular/core';
import { storage } from '../storage';
import { userKey } from './storage-keys';
import { displayCopy, parseUserRecord, type UserRecord } from './user-record';

/** The user's record: whole in memory only, and as a display copy on the device. */
export class KeptUser {
  private readonly _record = signal(readCopy());
  private readonly _isComplete = signal(false);
  readonly record = this._record.asReadonly();
  /** Whether the whole record has come from the server. */
  readonly isComplete = this._isComplete.asReadonly();

  keep(user: UserRecord) {
    storage.write(userKey, JSON.stringify(displayCopy(user)));
    this._record.set(user);
    if (user.createdAt) this._isComplete.set(true);
  }

  /** Its copy on the device goes with everything else of the session. */
  forget() {
    this._record.set(null);
    this._isComplete.set(false);
  }
}

function readCopy(): UserRecord | null {
  const copy = parseUserRecord(storage.read(userKey));
  if (!copy) return null;
  storage.write(userKey, JSON.stringify(copy)); // an old version may have left the number readable
  return { ...copy, createdAt: '' };
}
