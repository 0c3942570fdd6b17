import { randomUUID } from 'node:crypto';
import type { PresenceCounts } from '#contract/presence';
import type { Sql } from '../core/database';
import type { ConnectedUsers } from '../core/hub';
import type { HubConnection, HubRules } from '../core/hub-connection';
import { logError } from '../core/log';
import type { Context } from '../subsystem';
import { countPeople } from './people';

const BEAT_MS = 2_000;

/** Tells everybody connected how many people are there, in all server processes, whenever that changes. */
export const presenceHub = ({ sql }: Context, users: ConnectedUsers): HubRules => {
  const beats = new Beats(sql, users);
  return {
    connected: connection => beats.add(connection),
    disconnected: connection => beats.remove(connection),
  };
};

/** One beat writes down who is here and counts all; it stops when nobody is left. */
class Beats {
  private readonly id = randomUUID();
  private readonly connections = new Set<HubConnection>();
  private counts?: PresenceCounts;
  private timer?: NodeJS.Timeout;
  /** How many people stand in the database for this process. */
  private written = 0;

  constructor(
    private readonly sql: Sql,
    private readonly users: ConnectedUsers,
  ) {}

  add(connection: HubConnection) {
    this.connections.add(connection);
    if (this.counts) connection.sendEvent('PresenceUpdated', this.counts);
    this.timer ??= setTimeout(() => this.beat());
  }

  remove(connection: HubConnection) {
    this.connections.delete(connection);
  }

  private async beat() {
    try {
      await this.writeDown();
      const counts = await countPeople(this.sql);
      if (counts.online !== this.counts?.online || counts.studying !== this.counts.studying) {
        this.counts = counts;
        for (const connection of this.connections) connection.sendEvent('PresenceUpdated', counts);
      }
    } catch (error) {
      if (this.connections.size) logError('People could not be counted.', error);
      else this.written = 0; // the server is closing; what stands there soon counts no more
    }
    delete this.timer;
    // The last ones may have left during this beat.
    if (this.connections.size || this.written) this.timer = setTimeout(() => this.beat(), BEAT_MS);
    else delete this.counts;
  }

  private async writeDown() {
    const people = [...this.users.keys()];
    await this.sql`
      with dead as (
        delete from presence.servers
        where beat_at not between now() - interval '1 minute' and now() + interval '1 minute')
      insert into presence.servers values (${this.id}, ${people}, now())
      on conflict (id) do update set people = excluded.people, beat_at = excluded.beat_at`;
    this.written = people.length;
  }
}
