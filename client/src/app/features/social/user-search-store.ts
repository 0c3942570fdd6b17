import { computed, inject, Injectable, signal } from '@angular/core';
import type { FollowStatus } from '#contract/profile';
import type { UserSearchRow } from '#contract/social';
import { whenNotified } from '#app/core/notifications/when-notified';
import { ProfileService } from '#app/core/profile/profile-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { pagedPeople } from './paged-people';
import { SocialService } from './social-service';

const PAGE = 20;
const FRESH_MS = 600_000;

/** What is searched for and explored. It outlives the page, so that the way back leads to the same lists. */
@Injectable({ providedIn: 'root' })
export class UserSearchStore {
  private readonly social = inject(SocialService);
  private readonly profiles = inject(ProfileService);
  /** As typed. */
  readonly query = signal('');
  /** What the search shows; empty while none is shown. */
  readonly activeQuery = signal('');
  /** An empty filter lets everybody through. */
  readonly grade = signal('');
  readonly field = signal('');
  readonly hasFilters = computed(() => !!(this.grade() || this.field()));
  readonly exploreStarted = signal(false);
  private readonly visit = signal(0);
  private leftAt = 0;

  readonly search = pagedPeople(
    () => (this.activeQuery() ? { query: this.activeQuery(), visit: this.visit() } : undefined),
    ({ query }, page) => this.social.searchUsers(query, page, PAGE),
  );
  readonly explore = pagedPeople(
    () =>
      this.exploreStarted() ? { grade: this.grade(), field: this.field(), visit: this.visit() } : undefined,
    ({ grade, field }, page) => this.social.getExploreUsers(page, PAGE, grade, field),
  );

  constructor() {
    inject(SignOutHooks).register(() => this.clear());
    whenNotified('follow.accepted', () => this.askAboutRequests());
  }

  /** Of several owners who agreed while the page slept, only the last one is told about. */
  private askAboutRequests() {
    const people = [...this.search.items(), ...this.explore.items()];
    for (const id of new Set(people.filter(isWaitedFor).map(person => person.id))) {
      this.profiles.getPublicProfile(id).subscribe({
        next: ({ followStatus }) => this.patchFollow(id, followStatus),
        error: () => undefined, // it stays as it was known
      });
    }
  }

  leave() {
    this.leftAt = Date.now();
  }

  hasFresh(): boolean {
    const isFresh = this.leftAt > 0 && Date.now() - this.leftAt < FRESH_MS;
    return isFresh && !!(this.explore.items().length || this.search.items().length);
  }

  patchFollow(id: string, followStatus: FollowStatus) {
    this.search.patch(id, { followStatus });
    this.explore.patch(id, { followStatus });
  }

  clear() {
    for (const text of [this.query, this.activeQuery, this.grade, this.field]) text.set('');
    this.exploreStarted.set(false);
    this.visit.update(visit => visit + 1);
    this.leftAt = 0;
  }
}

const isWaitedFor = ({ followStatus }: UserSearchRow) => followStatus === 'Pending';
