import * as z from 'zod';
import type {
  MessageQuery,
  MessageRequest,
  PresetCatalogue,
  RoomMessage,
  RoomMessagePage,
} from './room-chat';
import { BAN_MINUTES, DESCRIPTION_MAX, REPORT_MAX, TITLE_MAX } from './rules/room';

/** How the list is ordered: the most people present, the most members, lately active, new, by title. */
export const RoomSort = z.enum(['popular', 'participants', 'active', 'created', 'alphabetical']);
export type RoomSort = z.infer<typeof RoomSort>;

export type RoomRole = 'Owner' | 'Moderator' | 'Member';
export type RoomPermission = 'Invite' | 'Manage' | 'StartVoice' | 'KickMember';
/** Why somebody may no longer be in a room. */
export type RoomAccessReason = 'banned' | 'not-member' | 'closed' | 'missing' | 'left' | 'denied';

export interface RoomSummary {
  id: string;
  /** As the host typed it. */
  title: string;
  displayTitle: string;
  description: string | null;
  displayDescription: string | null;
  /** Null: it follows from the title. */
  icon: string | null;
  /** #RRGGBB. Null: it follows from the id. */
  accentColor: string | null;
  capacity: number;
  memberCount: number;
  onlineCount: number;
  isPublic: boolean;
  /** "Public", "Private" or "Unlisted", in any case. */
  visibility: string;
  voiceEnabled: boolean;
  /** The call is push-to-talk. */
  pttEnabled: boolean;
  tags: string[];
  /** Empty for a room of the service itself. */
  hostUserId: string;
  /** Whether the user who asks is a member. */
  isMine: boolean;
  lastActiveAt: string | null;
}

export interface RoomVoiceInfo {
  /** Voice can be used in this room. */
  available: boolean;
  /** Voice is switched on for the whole service. */
  platformEnabled: boolean;
  /** "ptt" for push-to-talk, anything else an open microphone. */
  mode: string;
  disabledReason?: 'platform' | 'room' | null;
}

export interface RoomMember {
  userId: string;
  fullName: string;
  username: string | null;
  avatarUrl: string | null;
  role: RoomRole;
  status: string;
  joinedAt: string;
  /** Null, like no minutes of study, where the member hides it or the one who asks is no member. */
  lastSeenAt: string | null;
  studyMinutes: number;
  isHost: boolean;
  isOnline: boolean;
}

export interface RoomMemberPage {
  items: RoomMember[];
  nextCursor: string | null;
  hasMore: boolean;
  total: number;
  onlineCount: number;
}

export interface RoomDetail {
  room: RoomSummary;
  /** What the user who asks may do here. */
  permissions: RoomPermission[];
  isMember: boolean;
  voice: RoomVoiceInfo | null;
  memberTotal: number;
  onlineCount: number;
  /** The first members. */
  memberPreview: RoomMember[];
  /** Only for those who may invite. */
  inviteCode: string | null;
}

export interface RoomCursorPage {
  items: RoomSummary[];
  nextCursor: string | null;
}

const on = z.stringbool().or(z.boolean()).optional();
const limit = (usual: number) => z.coerce.number().int().min(1).max(100).default(usual);
const cursor = z.string().max(300).optional();

export const RoomListQuery = z.object({
  sort: RoomSort.default('popular'),
  limit: limit(20),
  q: z.string().max(100).optional(),
  cursor,
  /** Only rooms with a free place. */
  hasCapacity: on,
  voiceEnabled: on,
  /** Only rooms that the user is a member of. */
  mine: on,
  category: z.string().max(50).optional(),
  /** Rooms that carry one of them. */
  tags: z.preprocess(tags => [tags ?? []].flat(), z.array(z.string().max(50)).max(20)),
});
export interface RoomListQuery {
  sort?: RoomSort;
  limit?: number;
  q?: string;
  cursor?: string;
  hasCapacity?: boolean;
  voiceEnabled?: boolean;
  mine?: boolean;
  category?: string;
  tags?: string[];
}

export const PageQuery = z.object({ limit: limit(25), cursor });
export interface PageQuery {
  limit?: number;
  cursor?: string;
}

/** What the host may choose from. */
export interface RoomOptions {
  icons: string[];
  /** Each as #RRGGBB. */
  palette: string[];
}

/** Creates a room or replaces what is set of it. */
export const RoomEditRequest = z.object({
  title: z.string().trim().min(1, 'اسم اتاق را بنویسید.').max(TITLE_MAX, 'اسم اتاق خیلی بلند است.'),
  description: z.string().trim().max(DESCRIPTION_MAX, 'توضیح اتاق خیلی بلند است.').nullish(),
  capacity: z.int('ظرفیت درست نیست.').min(2, 'ظرفیت دست‌کم ۲ نفر است.').max(200, 'ظرفیت حداکثر ۲۰۰ نفر است.'),
  isPublic: z.boolean(),
  /** Follows from `isPublic`. */
  visibility: z.enum(['Public', 'Private']).optional(),
  icon: z.string().max(40).nullish(),
  accentColor: z
    .string()
    .regex(/^#[\da-f]{6}$/i, 'این رنگ پیدا نشد.')
    .nullish(),
  voiceEnabled: z.boolean(),
  pttEnabled: z.boolean(),
  /** Calls are always encrypted from end to end. */
  e2eeEnabled: z.literal(true, 'گفتگوی صوتی همیشه رمزنگاری‌شده است.').optional(),
});
export type RoomEditRequest = z.infer<typeof RoomEditRequest>;

export interface RoomInviteCode {
  code: string;
}

export interface ReportCategory {
  id: string;
  label: string;
}

export const RoomReportRequest = z.object({
  reportedUserId: z.uuid('این عضو پیدا نشد.'),
  category: z.string().min(1, 'دلیل گزارش را انتخاب کنید.').max(40),
  /** Only the support staff read it. */
  description: z.string().trim().max(REPORT_MAX, 'توضیح خیلی بلند است.').optional(),
});
export type RoomReportRequest = z.infer<typeof RoomReportRequest>;

/** Removes a member, who may come back at once, or keeps them out for some time or for good. */
export const RoomModerationRequest = z.discriminatedUnion('mode', [
  z.object({ mode: z.literal(0) }),
  z.object({ mode: z.literal(1), durationMinutes: z.literal(BAN_MINUTES, 'مدت محرومیت درست نیست.') }),
  z.object({ mode: z.literal(2) }),
]);
export type RoomModerationRequest = z.infer<typeof RoomModerationRequest>;

/** The one room that the service opens every day. */
export interface DailyRoomStatus {
  /** Null before it has opened for the first time. */
  roomId: string | null;
  roomTitle: string | null;
  isOpen: boolean;
  /** People inside now. */
  participantCount: number;
  /** As HH:mm in Tehran. */
  openTime: string;
}

export const ParticipantsQuery = z.object({
  page: z.coerce.number().int().min(1).max(10_000).default(1),
  pageSize: z.coerce.number().int().min(1).max(100).default(20),
});
export interface ParticipantsQuery {
  page?: number;
  pageSize?: number;
}

/** From one user to another. */
export interface RoomInvitation {
  id: string;
  roomId: string;
  roomTitle: string;
  inviterId: string;
  inviterName: string;
  createdAt: string;
}

/** The body of a request that has nothing to say. */
export const Nothing = z.preprocess(body => body ?? {}, z.object({}));
export type Nothing = Record<string, never>;

const id = z.uuid();
export const RoomAddress = z.object({ id });
export const RoomMemberAddress = z.object({ id, userId: id });
export const RoomCodeAddress = z.object({ code: z.string().max(64) });

export interface RoomEndpoints {
  /** The open rooms that the user may see, the most crowded first, at most 100. */
  'GET /rooms': { reply: RoomSummary[] };
  'GET /rooms/v2': { query: RoomListQuery; reply: RoomCursorPage };
  'POST /rooms': { body: RoomEditRequest; reply: RoomSummary };
  'GET /rooms/options': { reply: RoomOptions };
  'GET /rooms/report-categories': { reply: { categories: ReportCategory[] } };
  'GET /rooms/:id': { reply: RoomDetail };
  'PUT /rooms/:id': { body: RoomEditRequest; reply: RoomSummary };
  'DELETE /rooms/:id': { reply: void };

  'POST /rooms/:id/join': { body: Nothing; reply: void };
  'DELETE /rooms/:id/leave': { reply: void };
  'GET /rooms/:id/members': { query: PageQuery; reply: RoomMemberPage };
  'DELETE /rooms/:id/members/:userId': { reply: void };
  'POST /rooms/:id/members/:userId/moderate': { body: RoomModerationRequest; reply: void };
  'POST /rooms/:id/reports': { body: RoomReportRequest; reply: void };

  'GET /rooms/:id/invite-link': { reply: RoomInviteCode };
  'POST /rooms/:id/invite-link': { body: Nothing; reply: RoomInviteCode };
  'POST /rooms/join-link/:code': { body: Nothing; reply: RoomSummary };
  'POST /rooms/:id/invite/:userId': { body: Nothing; reply: RoomInvitation };
  'GET /rooms/invitations': { reply: RoomInvitation[] };
  'PUT /rooms/invitations/:id/accept': { body: Nothing; reply: void };
  'PUT /rooms/invitations/:id/decline': { body: Nothing; reply: void };

  'GET /rooms/:id/messages/presets': { reply: PresetCatalogue };
  'GET /rooms/:id/messages': { query: MessageQuery; reply: RoomMessagePage };
  'POST /rooms/:id/messages': { body: MessageRequest; reply: RoomMessage };

  'GET /rooms/daily/status': { reply: DailyRoomStatus };
  'POST /rooms/daily/join': { body: Nothing; reply: void };
  /** Follows every session in any room; membership stays. */
  'POST /rooms/daily/leave': { body: Nothing; reply: void };
  'GET /rooms/daily/participants': {
    query: ParticipantsQuery;
    reply: { items: RoomMember[]; total: number };
  };
}

/** What the hub /hubs/study-room tells, by event. A member who joins or leaves comes or goes, and stays a member. */
export interface RoomHubEvents {
  RoomPresenceUpdated: [roomId: string, count: number];
  NewInvitation: [invitation: RoomInvitation];
  MemberJoined: [roomId: string, member: { userId: string; fullName: string; role?: RoomRole }];
  MemberLeft: [roomId: string, userId: string];
  RoomAccessDenied: [roomId: string, reason?: RoomAccessReason];
  RoomClosed: [roomId: string];
  /** What is set of it, its members or their roles. */
  RoomChanged: [roomId: string];
  RoomQuickMessage: [message: RoomMessage];
}

/** What the clients call. */
export interface RoomHubMethods {
  JoinRoom(roomId: string): void;
  LeaveRoom(roomId: string): void;
  Heartbeat(): void;
}
