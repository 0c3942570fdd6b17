import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import type { UserRecord } from '#contract/identity';
import type { AppearanceUpdate } from '#contract/profile';
import { errorMessage, isUnauthorized } from '#app/core/api/error-message';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { ProfileService } from '#app/core/profile/profile-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';

export const PROFILE_IMAGE_TYPES = ['image/jpeg', 'image/png', 'image/webp', 'image/gif'];
export const PROFILE_IMAGE_MAX_BYTES = 6 * 1024 * 1024;

export type PhotoSlot = 'avatar' | 'cover';
interface PendingUpload {
  slot: PhotoSlot;
  file: File;
  /** The address of the file while it is shown. */
  preview: string;
}
type Look = Partial<
  Pick<UserRecord, 'avatarUrl' | 'avatarPreset' | 'coverUrl' | 'coverPreset' | 'accentColor'>
>;

/** Changes how the profile looks, each change at once. A photo waits to be confirmed. */
@Injectable()
export class ProfileLook {
  private readonly profiles = inject(ProfileService);
  private readonly session = inject(AuthSessionService);
  private readonly toaster = inject(NotificationCenterService);

  readonly pending = signal<PendingUpload | null>(null);
  readonly uploading = signal(false);
  readonly uploadError = signal('');

  constructor() {
    inject(DestroyRef).onDestroy(() => this.dropPending());
  }

  pickCover(key: string) {
    this.apply({ coverPreset: key, clearCoverUpload: true }, { coverPreset: key, coverUrl: null });
  }

  pickAvatar(key: string) {
    this.apply({ avatarPreset: key, clearAvatarUpload: true }, { avatarPreset: key, avatarUrl: '' });
  }

  pickAccent(color: string) {
    this.apply({ accentColor: color }, { accentColor: color });
  }

  clearUpload(slot: PhotoSlot) {
    if (slot === 'cover') this.pickCover('aurora');
    else this.pickAvatar('scholar');
  }

  private apply(request: AppearanceUpdate, look: Look) {
    const before = this.session.user();
    if (before) this.session.updateUserCache({ ...before, ...look });
    this.profiles.updateAppearance(request).subscribe({
      next: user => this.session.updateUserCache(user),
      error: (failure: unknown) => {
        if (before) this.undo(look, before);
        const fallback = 'ظاهر پروفایل عوض نشد. دوباره بزن.';
        toastRequestError(this.toaster, 'ذخیره نشد', failure, fallback);
      },
    });
  }

  /** Takes back this change alone, and only where no later one has taken its place. */
  private undo(look: Look, before: UserRecord) {
    const user = this.session.user();
    if (!user) return;
    const names = (Object.keys(look) as (keyof Look)[]).filter(name => user[name] === look[name]);
    const old = Object.fromEntries(names.map(name => [name, before[name]]));
    this.session.updateUserCache({ ...user, ...old });
    this.toaster.toast('تغییر انجام نشد', 'اینترنت را بررسی کن و دوباره بزن.', 'error');
  }

  choosePhoto(slot: PhotoSlot, file: File) {
    this.uploadError.set('');
    if (!PROFILE_IMAGE_TYPES.includes(file.type)) {
      return this.uploadError.set('فقط عکس با قالب JPG، PNG، WebP یا GIF قبول می‌شود.');
    }
    if (file.size > PROFILE_IMAGE_MAX_BYTES) {
      return this.uploadError.set('حجم عکس باید کمتر از ۶ مگابایت باشد.');
    }
    this.dropPending();
    this.pending.set({ slot, file, preview: URL.createObjectURL(file) });
  }

  upload() {
    const pending = this.pending();
    if (!pending || this.uploading()) return;
    this.uploading.set(true);
    this.uploadError.set('');
    const isAvatar = pending.slot === 'avatar';
    const request = isAvatar
      ? this.profiles.uploadAvatar(pending.file)
      : this.profiles.uploadCover(pending.file);
    request.subscribe({
      next: user => {
        this.uploading.set(false);
        this.session.updateUserCache(user);
        this.dropPending();
        const body = isAvatar ? 'عکس پروفایلت عوض شد.' : 'تصویر بالای پروفایلت عوض شد.';
        this.toaster.toast('بارگذاری شد', body, 'success');
      },
      error: (failure: unknown) => {
        this.uploading.set(false);
        const message = errorMessage(failure, 'بارگذاری انجام نشد. دوباره بزن.');
        this.uploadError.set(isUnauthorized(failure) ? '' : message);
      },
    });
  }

  cancelUpload() {
    this.dropPending();
    this.uploadError.set('');
  }

  private dropPending() {
    const pending = this.pending();
    if (pending) URL.revokeObjectURL(pending.preview);
    this.pending.set(null);
  }
}
