import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isRefusal } from '#app/core/api/error-message';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { StudyService } from '#app/features/study/study-service';
import { RecordLocks } from './record-locks';
import { type KeptRecord, recordStorage } from './record-storage';

const SAVE_EVERY_SECONDS = 15;

type Outcome = 'accepted' | 'refused' | 'unknown';

/** The study record of a stay in a room, open on the server and kept on the device until it has been ended there. */
export interface OpenRecord {
  /** Writes down what is counted so far, now and then. */
  count(seconds: number): void;
  /** The server reckons the time by its own clock. */
  end(seconds: number): void;
}

/**
 * Ends every study record exactly once: also one that a crash, a closed tab or a lost connection has left open. Each
 * is locked by the tab that is at work on it.
 */
@Injectable({ providedIn: 'root' })
export class RoomStudyRecords {
  private readonly study = inject(StudyService);
  private readonly session = inject(AuthSessionService);
  private readonly locks = inject(RecordLocks);

  keep({ id, userId, seconds }: KeptRecord): OpenRecord {
    let saved = 0;
    const save = (counted: number) => {
      saved = counted;
      recordStorage.put({ id, userId, seconds: counted });
    };
    save(seconds);
    let release = () => {};
    const over = new Promise<void>(resolve => (release = resolve));
    void this.locks.ifFree(id, () => over);
    return {
      count: counted => {
        if (counted - saved >= SAVE_EVERY_SECONDS) save(counted);
      },
      end: counted => {
        save(counted);
        void this.end({ id }).then(release);
      },
    };
  }

  /** Ends what was left open by this user. Gives whether any time was saved by that. */
  async settle(): Promise<boolean> {
    const userId = this.session.user()?.id;
    const outcomes: Outcome[] = [];
    const left = recordStorage.read().filter(record => record.userId === userId);
    await Promise.all(
      left.map(({ id }) =>
        this.locks.ifFree(id, async () => {
          // Another tab may have been faster.
          const record = recordStorage.read().find(kept => kept.id === id);
          if (record) outcomes.push(await this.end(record));
        }),
      ),
    );
    return outcomes.includes('accepted');
  }

  private async end({ id, seconds }: Pick<KeptRecord, 'id'> & Partial<KeptRecord>): Promise<Outcome> {
    const outcome = await firstValueFrom(this.study.endSession(id, undefined, seconds)).then(
      (): Outcome => 'accepted',
      (failure: unknown): Outcome => (isRefusal(failure) ? 'refused' : 'unknown'),
    );
    if (outcome !== 'unknown') recordStorage.remove(id);
    return outcome;
  }
}
