/*
 * Offers the server's calls for profiles, milestones, timelines and presets as typed methods that
 * all go through `ask`. The service subscribes to nothing itself: callers get the observable and
 * deal with its errors. The one thing it keeps is the presets, which getPresets stores in a signal
 * when they arrive and hands out from there afterwards.
 */
import { Injectable, signal } from '@angular/core';
import { of, tap, type Observable } from 'rxjs';
import type { IdentityEndpoints, UserRecord } from '#contract/identity';
import type {
  AppearanceUpdate,
  MilestoneRecord,
  MilestoneRequest,
  ProfileEndpoints,
  ProfilePresets,
  ProfileUpdateRequest,
  PublicProfilePreview,
  TimelinePage,
  UserProfileView,
} from '#contract/profile';
import type { PrivacyFlags } from '#contract/settings';
import { serverApi } from '../api/server-api';

/** A photo on a bad line takes its time. */
const UPLOAD_LIMIT = 120_000;

/** One's own profile and those of others. Who changes the user's record hands the answer to the session. */
@Injectable({ providedIn: 'root' })
export class ProfileService {
  /**
   * Placeholders such as :id are filled from `path` and encoded, so the handle 'sara karimi/..' is
   * asked for as sara%20karimi%2F.. and stays one segment of the address.
   */
  private readonly ask = serverApi<ProfileEndpoints & IdentityEndpoints>();
  /**
   * Null until the presets have arrived. Only getPresets writes it; others read it through
   * `presets`.
   */
  private readonly _presets = signal<ProfilePresets | null>(null);
  readonly presets = this._presets.asReadonly();

  /** Of a whole record the server takes what differs from `before`, with which the form began; likewise below. */
  updateProfile(body: ProfileUpdateRequest, before: ProfileUpdateRequest): Observable<UserRecord> {
    return this.ask('PUT /identity/profile', { body, before });
  }

  updateAppearance(body: AppearanceUpdate): Observable<UserRecord> {
    return this.ask('PUT /identity/profile/appearance', { body });
  }

  updatePrivacy(body: PrivacyFlags, before: PrivacyFlags): Observable<UserRecord> {
    return this.ask('PUT /identity/profile/privacy', { body, before });
  }

  setUsername(username: string): Observable<UserRecord> {
    return this.ask('POST /identity/username', { body: { username } });
  }

  uploadAvatar(image: File): Observable<UserRecord> {
    // Uploads alone get UPLOAD_LIMIT, two minutes; the other calls name no timeout.
    return this.ask('POST /identity/profile/avatar', { body: formWith(image), timeout: UPLOAD_LIMIT });
  }

  uploadCover(image: File): Observable<UserRecord> {
    return this.ask('POST /identity/profile/cover', { body: formWith(image), timeout: UPLOAD_LIMIT });
  }

  getPublicUserByHandle(handle: string): Observable<PublicProfilePreview> {
    return this.ask('GET /identity/public/users/:handle', { path: { handle } });
  }

  getPublicProfile(id: string): Observable<UserProfileView> {
    return this.ask('GET /identity/users/:id/profile', { path: { id } });
  }

  /** Asks the server once in the life of the page. */
  getPresets(): Observable<ProfilePresets> {
    const presets = this.presets();
    if (presets) return of(presets);
    // `tap` sees answers and not errors, so after a failure the signal is still null and the next
    // call asks the server again.
    return this.ask('GET /identity/profile/presets').pipe(tap(answer => this._presets.set(answer)));
  }

  getTimeline(id: string, cursor?: string | null, take = 20): Observable<TimelinePage> {
    // A missing, null or empty cursor is left out altogether: the first page is asked for with
    // take=20 alone, a later one with take=5&cursor=2026-05-01.3.
    const query = { take, ...(cursor && { cursor }) };
    return this.ask('GET /identity/users/:id/timeline', { path: { id }, query });
  }

  getMilestones(id: string): Observable<MilestoneRecord[]> {
    return this.ask('GET /identity/users/:id/milestones', { path: { id } });
  }

  createMilestone(body: MilestoneRequest, newId?: string): Observable<MilestoneRecord> {
    // `newId` goes beside the body and is undefined when the caller has none.
    return this.ask('POST /identity/profile/milestones', { body, newId });
  }

  /**
   * Here `before` may be left out, unlike in updateProfile and updatePrivacy, which require it.
   */
  updateMilestone(
    id: string,
    body: MilestoneRequest,
    before?: MilestoneRequest,
  ): Observable<MilestoneRecord> {
    return this.ask('PUT /identity/profile/milestones/:id', { path: { id }, body, before });
  }

  deleteMilestone(id: string): Observable<void> {
    return this.ask('DELETE /identity/profile/milestones/:id', { path: { id } });
  }
}

function formWith(image: File): FormData {
  const form = new FormData();
  // Avatar and cover both go under the field name 'file', and the image's own file name is sent
  // with it.
  form.append('file', image);
  return form;
}
