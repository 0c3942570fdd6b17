import { ActivityTimer } from '../activity-timer';
import { DeviceClock } from '../device-clock';

/** A device whose tabs share one storage. */
export class TestDevice {
  readonly kept = new Map<string, string>();
  rings = 0;
  private readonly storage = {
    read: (key: string) => this.kept.get(key) ?? null,
    write: (key: string, value: string) => Boolean(this.kept.set(key, value)),
    remove: (key: string) => void this.kept.delete(key),
  };

  /** The clocks are those of the machine unless others are given. */
  constructor(private readonly clocks?: ConstructorParameters<typeof DeviceClock>[0]) {}

  openTab(student: string | null = 'sara'): ActivityTimer {
    const clock = new DeviceClock(this.clocks);
    return new ActivityTimer({ storage: this.storage, clock, ring: () => this.rings++ }, student);
  }
}
