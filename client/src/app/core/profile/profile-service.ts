import { HttpClient } from '@angular/common/http';
import { inject, Injectable, signal } from '@angular/core';
import { of, tap, type Observable } from 'rxjs';
import type { UserRecord } from '#contract/identity';
import type {
  AppearanceUpdate,
  MilestoneRecord,
  MilestoneRequest,
  ProfilePresets,
  ProfileUpdateRequest,
  PublicProfilePreview,
  TimelinePage,
  UserProfileView,
} from '#contract/profile';
import type { PrivacyFlags } from '#contract/settings';
import type { ResponseEnvelope } from '../api/envelope';
import { environment } from '../environment';

type Reply<T = unknown> = Observable<ResponseEnvelope<T>>;

/** One's own profile and those of others. Who changes the user's record hands the answer to the session. */
@Injectable({ providedIn: 'root' })
export class ProfileService {
  private readonly http = inject(HttpClient);
  private readonly url = `${environment.apiUrl}/identity`;
  private readonly _presets = signal<ProfilePresets | null>(null);
  readonly presets = this._presets.asReadonly();

  updateProfile(request: ProfileUpdateRequest): Reply<UserRecord> {
    return this.http.put<ResponseEnvelope<UserRecord>>(`${this.url}/profile`, request);
  }

  updateAppearance(change: AppearanceUpdate): Reply<UserRecord> {
    return this.http.put<ResponseEnvelope<UserRecord>>(`${this.url}/profile/appearance`, change);
  }

  updatePrivacy(flags: PrivacyFlags): Reply<UserRecord> {
    return this.http.put<ResponseEnvelope<UserRecord>>(`${this.url}/profile/privacy`, flags);
  }

  setUsername(username: string): Reply<UserRecord> {
    return this.http.post<ResponseEnvelope<UserRecord>>(`${this.url}/username`, { username });
  }

  uploadAvatar(image: File): Reply<UserRecord> {
    return this.upload('avatar', image);
  }

  uploadCover(image: File): Reply<UserRecord> {
    return this.upload('cover', image);
  }

  getPublicUserByHandle(handle: string): Reply<PublicProfilePreview> {
    return this.http.get<ResponseEnvelope<PublicProfilePreview>>(
      `${this.url}/public/users/${encodeURIComponent(handle)}`,
    );
  }

  getPublicProfile(userId: string): Reply<UserProfileView> {
    return this.http.get<ResponseEnvelope<UserProfileView>>(`${this.userUrl(userId)}/profile`);
  }

  /** Asks the server once in the life of the page. */
  getPresets(): Reply<ProfilePresets> {
    const data = this.presets();
    if (data) return of({ success: true, data, message: null, errorCode: null, errors: null });
    return this.http
      .get<ResponseEnvelope<ProfilePresets>>(`${this.url}/profile/presets`)
      .pipe(tap(reply => reply.success && this._presets.set(reply.data)));
  }

  getTimeline(userId: string, cursor?: string | null, count = 20): Reply<TimelinePage> {
    const params = { take: count, ...(cursor && { cursor }) };
    return this.http.get<ResponseEnvelope<TimelinePage>>(`${this.userUrl(userId)}/timeline`, { params });
  }

  getMilestones(userId: string): Reply<MilestoneRecord[]> {
    return this.http.get<ResponseEnvelope<MilestoneRecord[]>>(`${this.userUrl(userId)}/milestones`);
  }

  createMilestone(request: MilestoneRequest): Reply<MilestoneRecord> {
    return this.http.post<ResponseEnvelope<MilestoneRecord>>(`${this.url}/profile/milestones`, request);
  }

  updateMilestone(id: string, request: MilestoneRequest): Reply<MilestoneRecord> {
    return this.http.put<ResponseEnvelope<MilestoneRecord>>(this.milestoneUrl(id), request);
  }

  deleteMilestone(id: string): Reply {
    return this.http.delete<ResponseEnvelope>(this.milestoneUrl(id));
  }

  private upload(slot: 'avatar' | 'cover', image: File): Reply<UserRecord> {
    const form = new FormData();
    form.append('file', image);
    return this.http.post<ResponseEnvelope<UserRecord>>(`${this.url}/profile/${slot}`, form);
  }

  private userUrl(id: string) {
    return `${this.url}/users/${encodeURIComponent(id)}`;
  }

  private milestoneUrl(id: string) {
    return `${this.url}/profile/milestones/${encodeURIComponent(id)}`;
  }
}
