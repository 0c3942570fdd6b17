/*
 * Changes cover, avatar and accent in the session at once, then sends the change and settles it
 * when the answer comes. waiting holds the changes still unanswered and stored the last record
 * known without them; what the user sees is the one laid over the other. take renews stored after
 * a success, undo returns to it after a refusal. Photos go another way: choosePhoto checks and
 * previews one, and upload sends it.
 */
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
  private readonly notifications = inject(NotificationCenterService);

  readonly pending = signal<PendingUpload | null>(null);
  readonly uploading = signal(false);
  readonly uploadError = signal('');
  /** Changes without an answer so far, the oldest first. */
  private waiting: Look[] = [];
  /** What the server has, without them. */
  private stored: UserRecord | null = null;

  constructor() {
    // An object URL keeps its file in memory until it is revoked, so a photo never sent has to be
    // let go here.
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
    // There is no bare removal: clearing an upload means choosing a fixed preset, in a request
    // that also asks for the upload to be cleared.
    if (slot === 'cover') this.pickCover('aurora');
    else this.pickAvatar('scholar');
  }

  private apply(request: AppearanceUpdate, look: Look) {
    const user = this.session.user();
    // Only with nothing waiting is the session's record free of unconfirmed changes. Taken later,
    // stored would contain them, and a refusal would restore a value the server never accepted.
    if (!this.waiting.length) this.stored = user;
    this.waiting.push(look);
    if (user) this.session.updateUserCache({ ...user, ...look });
    // Compares by identity, so choosing the same colour twice makes two entries and each answer
    // removes its own. It has to run before take and undo, which lay all that still waits over the
    // record.
    const settle = () => (this.waiting = this.waiting.filter(other => other !== look));
    this.profiles.updateAppearance(request).subscribe({
      next: user => {
        settle();
        this.take(user);
      },
      error: (failure: unknown) => {
        settle();
        this.undo(look);
        const fallback = 'ظاهر پروفایل عوض نشد. دوباره بزن.';
        toastRequestError(this.notifications, 'ذخیره نشد', failure, fallback);
      },
    });
  }

  /** The server's record, under the changes that it does not know of yet. */
  private take(user: UserRecord) {
    this.stored = user;
    // Later entries win: with accents #7C3AED and #DC2626 waiting in that order, #DC2626 is shown
    // whatever accent the answer carries. The empty first object keeps the server's record
    // unchanged.
    this.session.updateUserCache(Object.assign({}, user, ...this.waiting) as UserRecord);
  }

  /** Takes back this change alone, and only where no other one has taken its place. */
  private undo(look: Look) {
    const [user, stored] = [this.session.user(), this.stored];
    // Without a user, as after signing out, writing the cache would bring the old record back.
    if (!user || !stored) return;
    const names = Object.keys(look) as (keyof Look)[];
    // Takes the stored values of just the fields this change touched. A refused cover choice thus
    // resets coverPreset and coverUrl and leaves the accent alone.
    const old = Object.fromEntries(names.map(name => [name, stored[name]]));
    this.session.updateUserCache(Object.assign({}, user, old, ...this.waiting) as UserRecord);
    this.notifications.toast('تغییر انجام نشد', 'اینترنت را بررسی کن و دوباره بزن.', 'error');
  }

  choosePhoto(slot: PhotoSlot, file: File) {
    this.uploadError.set('');
    if (!PROFILE_IMAGE_TYPES.includes(file.type)) {
      return this.uploadError.set('فقط عکس با قالب JPG، PNG، WebP یا GIF قبول می‌شود.');
    }
    if (file.size > PROFILE_IMAGE_MAX_BYTES) {
      return this.uploadError.set('حجم عکس باید کمتر از ۶ مگابایت باشد.');
    }
    // Comes after both checks, so a refused file leaves an earlier photo and its preview in place.
    this.dropPending();
    this.pending.set({ slot, file, preview: URL.createObjectURL(file) });
  }

  upload() {
    const pending = this.pending();
    // The photo stays pending until the answer, so without the second condition another press
    // would send it twice.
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
        this.take(user);
        this.dropPending();
        const body = isAvatar ? 'عکس پروفایلت عوض شد.' : 'تصویر بالای پروفایلت عوض شد.';
        this.notifications.toast('بارگذاری شد', body, 'success');
      },
      error: (failure: unknown) => {
        this.uploading.set(false);
        const message = errorMessage(failure, 'بارگذاری انجام نشد. دوباره بزن.');
        // An unauthorized answer leaves the error empty; any other failure shows its message, and
        // the photo stays pending for another try.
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
