/*
 * Ties the HTTP paths for finding and following people to the functions that run the queries. The
 * caller's `userId` goes along with every call, as the viewer, the follower or the one who answers
 * a request, while `:id` in a path names the other person or the request.
 */
import * as z from 'zod';
import { UserAddress } from '#contract/profile';
import {
  ExploreQuery,
  FollowRequestAddress,
  PeopleQuery,
  PeopleSearchQuery,
  type SocialEndpoints,
} from '#contract/social';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { perUser } from '../core/per-user';
import type { Context } from '../subsystem';
import { acceptRequest, follow, listRequests, rejectRequest, unfollow } from './follows';
import { explorePeople, listFollowers, listFollowing, searchPeople } from './people';

const params = UserAddress;
const request = { params: FollowRequestAddress };
/**
 * Follow and accept need nothing beyond their path, so an empty object will do.
 */
const body = z.object({});

export function socialRoutes(api: Api, { sql }: Context) {
  const serve = endpoints<SocialEndpoints>(api);
  serve('GET /identity/users/search', { query: PeopleSearchQuery }, ({ userId, query }) =>
    searchPeople(sql, userId, query),
  );
  serve('GET /identity/users/explore', { query: ExploreQuery }, ({ userId, query }) =>
    explorePeople(sql, userId, query),
  );
  // `userId` changes its meaning here: the handler's is the caller, who becomes `viewerId`, and
  // the list belongs to the person in the path.
  serve('GET /identity/users/:id/followers', { params, query: PeopleQuery }, ({ userId, params, query }) =>
    listFollowers(sql, { viewerId: userId, userId: params.id }, query),
  );
  serve('GET /identity/users/:id/following', { params, query: PeopleQuery }, ({ userId, params, query }) =>
    listFollowing(sql, { viewerId: userId, userId: params.id }, query),
  );

  serve('POST /identity/users/:id/follow', { params, body, ...perUser(200) }, ({ userId, params }) =>
    follow(sql, { followerId: userId, followedId: params.id }),
  );
  serve('DELETE /identity/users/:id/follow', { params }, ({ userId, params }) =>
    unfollow(sql, { followerId: userId, followedId: params.id }),
  );
  serve('GET /identity/follow-requests/pending', {}, ({ userId }) => listRequests(sql, userId));
  // The caller goes along with the request id because only the person asked may accept: the
  // follower who tries gets a 404.
  serve('PUT /identity/follow-requests/:id/accept', { ...request, body }, ({ userId, params }) =>
    acceptRequest(sql, { userId, id: params.id }),
  );
  serve('DELETE /identity/follow-requests/:id/reject', request, ({ userId, params }) =>
    rejectRequest(sql, { userId, id: params.id }),
  );
}
