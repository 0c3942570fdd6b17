import { ActivityTimer } from '../activity-timer';
import { DeviceClock } from '../device-clock';
import { parseRecord, readWaiting } from '../timer-record';

const KEY = 'ketavo.activity-timer.v1';

/** A device whose tabs share one storage. */
export class TestDevice {
  readonly kept = new Map<string, string>();
  rings = 0;
  /** What it has heard of the server's time. */
  aheadMs: number | undefined = 0;
  private readonly storage = {
    read: (key: string) => this.kept.get(key) ?? null,
    write: (key: string, value: string) => Boolean(this.kept.set(key, value)),
    remove: (key: string) => void this.kept.delete(key),
  };

  /** The clocks are those of the machine unless others are given. */
  constructor(private readonly clocks?: ConstructorParameters<typeof DeviceClock>[0]) {}

  openTab(student: string | null = 'sara', aheadMs = () => this.aheadMs): ActivityTimer {
    const surroundings = { storage: this.storage, clock: new DeviceClock(this.clocks) };
    return new ActivityTimer({ ...surroundings, aheadMs, ring: () => this.rings++ }, student);
  }

  /** All finished study that waits here, of whoever used it last or of an earlier student. */
  waiting(earlier?: string) {
    const record = parseRecord(this.kept.get(earlier ? `${KEY}.${earlier}` : KEY) ?? null);
    return record ? readWaiting(record).blocks : [];
  }
}
