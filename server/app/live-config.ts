import type { AppConfig } from '#contract/app';
import type { Sql } from '../core/database';
import { listen } from '../core/listen';

/** The switches of the whole app, kept in the database and always at hand. */
export class LiveConfig {
  current!: AppConfig;
  /** Replies can overtake each other: an older one must not stand last. */
  private asked = 0;
  private answered = 0;

  /** Ends the following of changes. */
  close!: () => Promise<void>;

  private constructor(private readonly sql: Sql) {}

  static async open(sql: Sql): Promise<LiveConfig> {
    const config = new LiveConfig(sql);
    const read = () => config.read();
    config.close = await listen(sql, 'app_config', read, read);
    return config;
  }

  async setMaintenance(enabled: boolean, message: string | null = null) {
    await this.sql`update app.config set maintenance = ${enabled}, maintenance_message = ${message}`;
    await this.read();
  }

  /** `name` as in the configuration: `leaderboard`, `rooms.voice`. */
  async setFeature(name: string, enabled: boolean) {
    await this.sql`
      update app.config set features = jsonb_set(features, ${name.split('.')}, to_jsonb(${enabled}::boolean))`;
    await this.read();
  }

  private async read() {
    const turn = ++this.asked;
    const [row] = await this.sql<
      [
        Pick<AppConfig, 'registrationOpen' | 'features' | 'update'> & {
          enabled: boolean;
          message: string | null;
        },
      ]
    >`
      select maintenance as enabled, maintenance_message as message, registration_open, features, update
      from app.config`;
    if (turn < this.answered) return;
    this.answered = turn;
    const { enabled, message, ...rest } = row;
    this.current = { maintenance: { enabled, message }, ...rest };
  }
}
