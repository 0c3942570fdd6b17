import * as z from 'zod';
import type { FollowStatus } from './profile';

const page = z.coerce.number().int().min(1).max(10_000).default(1);
const pageSize = z.coerce.number().int().min(1).max(50);

export const PeopleSearchQuery = z.object({ q: z.string().max(100), page, pageSize: pageSize.default(20) });
export const ExploreQuery = z.object({
  page,
  pageSize: pageSize.default(24),
  grade: z.string().max(50).optional(),
  field: z.string().max(100).optional(),
});
export const PeopleQuery = z.object({ page, pageSize: pageSize.default(30) });

export const FollowRequestAddress = z.object({ id: z.uuid() });

/** One user in a list, as the viewer may see them. */
export interface UserSearchRow {
  id: string;
  firstName: string;
  lastName: string;
  fullName: string;
  username: string | null;
  avatarUrl: string | null;
  /** Null also where the viewer may not see it. */
  grade: string | null;
  field: string | null;
  isPublic: boolean;
  followStatus: FollowStatus;
}

/** Somebody waits for the user's answer. */
export interface FollowRequest {
  requestId: string;
  followerId: string;
  fullName: string;
  username: string | null;
  avatarUrl: string | null;
}

interface PageQuery {
  page?: number;
  pageSize?: number;
}

export interface SocialEndpoints {
  'GET /identity/users/search': { query: PageQuery & { q: string }; reply: UserSearchRow[] };
  /** Public accounts, the newest first. */
  'GET /identity/users/explore': {
    query: PageQuery & { grade?: string; field?: string };
    reply: UserSearchRow[];
  };
  /** The latest first. */
  'GET /identity/users/:id/followers': { query: PageQuery; reply: UserSearchRow[] };
  'GET /identity/users/:id/following': { query: PageQuery; reply: UserSearchRow[] };
  /** At once for a public account; a private one is asked. */
  'POST /identity/users/:id/follow': { body: object; reply: { status: FollowStatus } };
  /** Also withdraws a request. */
  'DELETE /identity/users/:id/follow': { reply: void };

  'GET /identity/follow-requests/pending': { reply: FollowRequest[] };
  'PUT /identity/follow-requests/:id/accept': { body: object; reply: void };
  'DELETE /identity/follow-requests/:id/reject': { reply: void };
}
