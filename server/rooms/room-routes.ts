/*
 * Ties the HTTP addresses of rooms to the functions that do the work. A request first passes the
 * switch for the whole feature, then the schemas given with its route, and its handler passes on
 * the database, the caller's id, the checked input and the current time. Handlers hold hardly any
 * rules of their own beyond feature switches; who may do what is decided in the functions they
 * call. Refusals are thrown.
 */
import { MessageQuery, MessageRequest } from '#contract/room-chat';
import {
  Nothing,
  PageQuery,
  ParticipantsQuery,
  RoomAddress,
  RoomCodeAddress,
  RoomEditRequest,
  type RoomEndpoints,
  RoomListQuery,
  RoomMemberAddress,
  RoomModerationRequest,
  RoomReportRequest,
} from '#contract/rooms';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { OwnedId } from '../core/owned-id';
import { perUser } from '../core/per-user';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { requireAccess } from './access';
import { listMessages, listPresets, sendMessage } from './chat';
import { findDailyStatus, joinDailyRoom, listParticipants } from './daily-room';
import {
  acceptInvitation,
  declineInvitation,
  findInviteCode,
  invite,
  joinByCode,
  listInvitations,
  makeInviteCode,
} from './invites';
import { listMembers } from './member-list';
import { joinRoom, leaveRoom } from './membership';
import { moderate, report } from './moderation';
import { switchedOff } from './room-hub';
import { listMostCrowded, listRooms } from './room-list';
import { reportCategories, roomOptions } from './room-options';
import { createRoom, describeRoom, editRoom, endRoom, findRoomSettings } from './rooms';

/**
 * Named like the route options they fill, so that routes can use the short form. Inside a handler,
 * the same names mean the values of that request.
 */
const params = RoomAddress;
const body = Nothing;
const member = RoomMemberAddress;

export function roomRoutes(api: Api, { sql, config, now }: Context) {
  // A function, not a value: the configuration is read anew at each call, so a switch takes effect
  // without registering the routes again.
  const features = () => config.current.features;
  // Covers the routes below in one place. Only an explicit false switches rooms off; a missing
  // setting leaves them on.
  api.addHook('onRequest', async () => {
    if (features().studyRooms === false) throw switchedOff();
  });
  const serve = endpoints<RoomEndpoints>(api);

  serve('GET /rooms', {}, ({ userId }) => listMostCrowded(sql, userId));
  serve('GET /rooms/v2', { query: RoomListQuery }, ({ userId, query }) => {
    // Both count as on when the setting, or the whole group, is missing.
    const { v2 = true, search = true } = features().rooms ?? {};
    if (!v2) throw switchedOff();
    // With search off, the list itself still works: a request is refused only if it brings a text
    // to search for.
    if (!search && query.q) {
      throw new Refusal(403, 'Room.SearchSwitchedOff', 'جستجوی اتاق‌ها فعلاً خاموش است.');
    }
    return listRooms(sql, userId, query);
  });
  serve('GET /rooms/options', {}, async () => roomOptions);
  serve('GET /rooms/report-categories', {}, async () => ({ categories: reportCategories }));
  // The id of the room comes from the endpoint layer, not from the body, and is passed on as the
  // room to create.
  serve('POST /rooms', { body: RoomEditRequest, once: true, ...perUser(30) }, ({ userId, newId, body }) =>
    createRoom(sql, { userId, roomId: newId }, body, now()),
  );
  serve('GET /rooms/:id', { params }, ({ userId, params }) =>
    describeRoom(sql, { userId, roomId: params.id }, { features: features(), now: now() }),
  );
  // Lets the endpoint layer look up the settings now stored for the room that an edit is about.
  const edits = { stored: ({ id }: OwnedId) => findRoomSettings(sql, id) };
  serve('PUT /rooms/:id', { params, body: RoomEditRequest, edits }, ({ userId, params, body }) =>
    editRoom(sql, { userId, roomId: params.id }, body, now()),
  );
  serve('DELETE /rooms/:id', { params }, ({ userId, params }) =>
    endRoom(sql, { userId, roomId: params.id }, now()),
  );

  serve('POST /rooms/:id/join', { body, params }, ({ userId, params }) =>
    joinRoom(sql, { userId, roomId: params.id }, now()),
  );
  serve('DELETE /rooms/:id/leave', { params }, ({ userId, params }) =>
    leaveRoom(sql, { userId, roomId: params.id }, now()),
  );
  // Access is settled before the list is read, and listMembers gets the outcome instead of the
  // caller's id.
  serve('GET /rooms/:id/members', { params, query: PageQuery }, async ({ userId, params, query }) =>
    listMembers(sql, await requireAccess(sql, { userId, roomId: params.id }, now()), query),
  );
  // Removing is moderation with mode 0, so it takes the same path as the route below. The first
  // userId is the caller's; the one in params is the member concerned.
  serve('DELETE /rooms/:id/members/:userId', { params: member }, ({ userId, params }) =>
    moderate(sql, userId, params, { mode: 0 }, now()),
  );
  serve(
    'POST /rooms/:id/members/:userId/moderate',
    { params: member, body: RoomModerationRequest },
    ({ userId, params, body }) => moderate(sql, userId, params, body, now()),
  );
  serve(
    'POST /rooms/:id/reports',
    { params, body: RoomReportRequest, once: true, ...perUser(30) },
    ({ userId, params, body }) => report(sql, { userId, roomId: params.id }, body, now()),
  );

  serve('GET /rooms/:id/invite-link', { params }, ({ userId, params }) =>
    findInviteCode(sql, { userId, roomId: params.id }, now()),
  );
  serve('POST /rooms/:id/invite-link', { body, params }, ({ userId, params }) =>
    makeInviteCode(sql, { userId, roomId: params.id }, now()),
  );
  // Enough for clumsy fingers, and far too few to find a code by trying.
  serve(
    'POST /rooms/join-link/:code',
    { body, params: RoomCodeAddress, ...perUser(50) },
    ({ userId, params }) => joinByCode(sql, userId, params.code, now()),
  );
  serve('POST /rooms/:id/invite/:userId', { body, params: member, ...perUser(100) }, ({ userId, params }) =>
    invite(sql, userId, params, now()),
  );
  serve('GET /rooms/invitations', {}, ({ userId }) => listInvitations(sql, userId));
  // The id in this address is that of the invitation, not of a room, though it is checked by the
  // same schema.
  serve('PUT /rooms/invitations/:id/accept', { body, params }, ({ userId, params }) =>
    acceptInvitation(sql, { userId, id: params.id }, now()),
  );
  serve('PUT /rooms/invitations/:id/decline', { body, params }, ({ userId, params }) =>
    declineInvitation(sql, { userId, id: params.id }),
  );

  serve('GET /rooms/:id/messages/presets', { params }, ({ userId, params }) =>
    listPresets(sql, { userId, roomId: params.id }, now()),
  );
  serve('GET /rooms/:id/messages', { params, query: MessageQuery }, ({ userId, params, query }) =>
    listMessages(sql, { userId, roomId: params.id }, query, now()),
  );
  // Passes on the id of a preset and no text, so a message can say only what a preset says.
  serve(
    'POST /rooms/:id/messages',
    { params, body: MessageRequest, once: true },
    ({ userId, params, body }) => sendMessage(sql, { userId, roomId: params.id }, body.presetId, now()),
  );

  // A switch of its own for the daily room, on top of the one for all rooms. Handlers call it
  // first, so that a refusal comes before any query.
  const requireDaily = () => {
    if (features().dailyRoom === false) {
      throw new Refusal(403, 'Room.DailySwitchedOff', 'اتاق روزانه فعلاً خاموش است.');
    }
  };
  serve('GET /rooms/daily/status', {}, () => {
    requireDaily();
    return findDailyStatus(sql);
  });
  serve('POST /rooms/daily/join', { body }, ({ userId }) => {
    requireDaily();
    return joinDailyRoom(sql, userId, now());
  });
  serve('POST /rooms/daily/leave', { body }, async () => {});
  serve('GET /rooms/daily/participants', { query: ParticipantsQuery }, ({ userId, query }) => {
    requireDaily();
    return listParticipants(sql, userId, query, now());
  });
}
