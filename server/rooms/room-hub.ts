import { randomUUID } from 'node:crypto';
import * as z from 'zod';
import type { Sql } from '../core/database';
import { method, type HubConnection, type HubRules } from '../core/hub-connection';
import type { JobHandler } from '../core/jobs';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { inLockedRoom, lockRoom, refusalFor, findAccess } from './access';
import {
  addConnection,
  chatGroupOf,
  type Connection,
  countOnline,
  removeConnection,
  roomsOpenOn,
  updatePresence,
  userGroupOf,
} from './presence';

/** Clients send a heartbeat every 30 s. Who has been silent for so long is gone, with the process they were on. */
const SILENCE_MS = 90_000;
const POLL_MS = 30_000;
const BATCH = 200;

/**
 * Who has which room open. Members are present there; visitors of a public room only watch. Each user hears what
 * concerns them alone in a group of their own.
 */
export const roomHub = ({ sql, config, now }: Context): HubRules => {
  const ids = new WeakMap<HubConnection, string>();
  const rooms = new Rooms(sql, now);
  return {
    connected: connection => {
      ids.set(connection, randomUUID());
      connection.join(userGroupOf(connection.userId));
    },
    disconnected: connection =>
      rooms.leaveAll(ids.get(connection)!, connection).catch((error: { code?: string }) => {
        // The server is closing. Their silence will tell.
        if (error.code !== 'CONNECTION_ENDED') throw error;
      }),
    methods: {
      JoinRoom: method([z.uuid()], (caller, roomId) => {
        if (config.current.features.studyRooms === false) throw switchedOff();
        return rooms.join(ids.get(caller)!, caller, roomId);
      }),
      LeaveRoom: method([z.uuid()], (caller, roomId) => rooms.leave(ids.get(caller)!, caller, roomId)),
      Heartbeat: method([], caller => rooms.hear(ids.get(caller)!, caller)),
    },
  };
};

export const switchedOff = () =>
  new Refusal(403, 'Room.SwitchedOff', 'اتاق‌های مطالعه فعلاً خاموش است. کمی بعد دوباره سر بزنید.');

class Rooms {
  constructor(
    private readonly sql: Sql,
    private readonly now: () => Date,
  ) {}

  async join(id: string, connection: HubConnection, roomId: string) {
    const { userId } = connection;
    const now = this.now();
    const count = await inLockedRoom(this.sql, roomId, async tx => {
      const access = await findAccess(tx, { userId, roomId }, now);
      if (!access || access.denial) {
        // Their screen may still show the room. Strangers hear the same about a private room and about none.
        connection.sendEvent('RoomAccessDenied', roomId, access?.denial ?? 'denied');
        throw refusalFor(access, now);
      }
      connection.join(roomId);
      if (access.role) connection.join(chatGroupOf(roomId));
      await addConnection(tx, { id, roomId, userId }, now);
      return countOnline(tx, roomId);
    });
    connection.sendEvent('RoomPresenceUpdated', roomId, count);
  }

  async leave(id: string, connection: HubConnection, roomId: string) {
    connection.leave(roomId);
    connection.leave(chatGroupOf(roomId));
    await this.forget({ id, roomId, userId: connection.userId });
  }

  async leaveAll(id: string, { userId }: HubConnection) {
    const rooms = await this.sql<
      { roomId: string }[]
    >`select room_id from rooms.connections where id = ${id}`;
    for (const { roomId } of rooms) await this.forget({ id, roomId, userId });
  }

  /** A device that was silent for too long, such as a phone that slept, is back in its rooms. */
  async hear(id: string, connection: HubConnection) {
    const rows = await this.sql<{ roomId: string }[]>`
      update rooms.connections set seen_at = ${this.now()} where id = ${id} returning room_id`;
    const known = rows.map(({ roomId }) => roomId);
    for (const roomId of roomsOpenOn(connection)) {
      if (known.includes(roomId)) continue;
      await this.join(id, connection, roomId).catch((error: unknown) => {
        if (!(error instanceof Refusal)) throw error;
        connection.leave(roomId);
        connection.leave(chatGroupOf(roomId));
      });
    }
  }

  private async forget(connection: Connection) {
    await inLockedRoom(this.sql, connection.roomId, tx => removeConnection(tx, connection, this.now()));
  }
}

/** Lets go of those whose server process died, or whose connections the database has forgotten. */
export const forgetSilent = ({ now }: Context): JobHandler => ({
  every: POLL_MS,
  async run(tx) {
    const heardLast = new Date(now().getTime() - SILENCE_MS);
    await tx`update rooms.connections set seen_at = ${now()} where seen_at > ${now()}`; // the clock was ahead
    const silent = await tx<{ roomId: string; userId: string }[]>`
      select room_id, user_id from rooms.connections where seen_at < ${heardLast}
      union
      select room_id, user_id from rooms.memberships
      where is_online and not exists (
        select from rooms.connections c where c.room_id = memberships.room_id and c.user_id = memberships.user_id)
      order by room_id limit ${BATCH}`;
    for (const { roomId, userId } of silent) {
      await lockRoom(tx, roomId);
      await tx`
        delete from rooms.connections
        where room_id = ${roomId} and user_id = ${userId} and seen_at < ${heardLast}`;
      await updatePresence(tx, { userId, roomId }, now());
    }
    return silent.length === BATCH ? now() : undefined;
  },
});
