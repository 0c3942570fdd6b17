/*
 * Opens timers that share one in-memory storage and one count of rings, while each tab has its own
 * clock object, as separate pages would.
 */
import { ActivityTimer } from './activity-timer';
import { DeviceClock } from './device-clock';

/** A device whose tabs share one storage. Needs fake timers. */
export class TestDevice {
  readonly kept = new Map<string, string>();
  rings = 0;
  private readonly storage = {
    read: (key: string) => this.kept.get(key) ?? null,
    // Map.set returns the map, so this is true: a write here succeeds every time.
    write: (key: string, value: string) => Boolean(this.kept.set(key, value)),
    remove: (key: string) => void this.kept.delete(key),
  };

  openTab(student: string | null = 'sara'): ActivityTimer {
    return new ActivityTimer(
      { storage: this.storage, clock: new DeviceClock(), ring: () => this.rings++ },
      student,
    );
  }
}
