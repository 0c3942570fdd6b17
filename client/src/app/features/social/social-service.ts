/*
 * Turns calls about follows, people search, leaderboards and challenges into typed requests to the
 * server. Every method fills a route's path, query or body and hands back what ask returns, so
 * paging, caching and error handling lie with callers such as PeopleWindow and UserSearchStore.
 * Page numbers start at 1 by default.
 */
import { Injectable } from '@angular/core';
import type { ArenaEndpoints, RankingPeriod } from '#contract/arena';
import type { ProfileEndpoints } from '#contract/profile';
import type { SocialEndpoints } from '#contract/social';
import { askAgain } from '#app/core/api/ask-again';
import { serverApi } from '#app/core/api/server-api';

/** Who follows whom, finding people, and how students measure up against each other. Keeps nothing. */
@Injectable({ providedIn: 'root' })
export class SocialService {
  /**
   * The three endpoint maps are joined so that one function serves the identity, leaderboard and
   * challenge routes.
   */
  private readonly ask = serverApi<SocialEndpoints & ProfileEndpoints & ArenaEndpoints>();

  searchUsers(q: string, page = 1, pageSize = 20) {
    return this.ask('GET /identity/users/search', { query: { q, page, pageSize } });
  }

  /** An empty grade or field stands for all. */
  getExploreUsers(page = 1, pageSize = 24, grade?: string | null, field?: string | null) {
    // Spreading a falsy value adds no key, so a filter that is not set is left out of the query:
    // with only a grade given, the query holds page, pageSize and grade.
    const query = { page, pageSize, ...(grade && { grade }), ...(field && { field }) };
    return this.ask('GET /identity/users/explore', { query });
  }

  getUserProfile(id: string) {
    return this.ask('GET /identity/users/:id/profile', { path: { id } });
  }

  /**
   * PeopleSheet passes PeopleWindow's page size of 50, so the default of 30 does not apply there.
   * PeopleWindow takes a page with fewer rows than it asked for as the last one; an answer cut to
   * 30 would end its list after page 1.
   */
  getFollowers(id: string, page = 1, pageSize = 30) {
    return this.ask('GET /identity/users/:id/followers', { path: { id }, query: { page, pageSize } });
  }

  getFollowing(id: string, page = 1, pageSize = 30) {
    return this.ask('GET /identity/users/:id/following', { path: { id }, query: { page, pageSize } });
  }

  /** Answers "Pending" where the user has to agree first. */
  followUser(id: string) {
    return this.ask('POST /identity/users/:id/follow', { path: { id }, body: {} });
  }

  /** Also withdraws a request. */
  unfollowUser(id: string) {
    return this.ask('DELETE /identity/users/:id/follow', { path: { id } });
  }

  getPendingRequests() {
    return this.ask('GET /identity/follow-requests/pending');
  }

  /**
   * The id fills a follow-requests route, whereas the one in followUser fills a users route.
   */
  acceptFollowRequest(id: string) {
    return this.ask('PUT /identity/follow-requests/:id/accept', { path: { id }, body: {} });
  }

  rejectFollowRequest(id: string) {
    return this.ask('DELETE /identity/follow-requests/:id/reject', { path: { id } });
  }

  /**
   * The type of metric is the literal 'xp', so callers can pass no other metric until the
   * parameter is widened.
   */
  getLeaderboardWindow(
    period: RankingPeriod = 'all',
    metric = 'xp' as const,
    top = 15,
    above = 3,
    below = 2,
  ) {
    return this.ask('GET /leaderboard/users/window', { query: { period, metric, top, above, below } });
  }

  getRoomLeaderboard(period: RankingPeriod = 'all', page = 1, pageSize = 10) {
    return this.ask('GET /leaderboard/rooms', { query: { period, page, pageSize } });
  }

  getMyRank() {
    return this.ask('GET /leaderboard/my-rank');
  }

  getMyChallenges() {
    return this.ask('GET /challenges/mine');
  }

  getChallengeProgress(id: string) {
    return this.ask('GET /challenges/:id/progress', { path: { id } });
  }

  /**
   * Sends the challenged user's name along with the id. Of the requests here, this alone goes
   * through askAgain().
   */
  createChallenge(challengedUserId: string, challengedUsername: string, durationDays: number) {
    const body = { challengedUserId, challengedUsername, durationDays };
    return this.ask('POST /challenges', { body }).pipe(askAgain());
  }

  /**
   * Accepting and declining share one route; the flag in the body tells them apart.
   */
  respondToChallenge(id: string, accept: boolean) {
    return this.ask('PUT /challenges/:id/respond', { path: { id }, body: { accept } });
  }
}
