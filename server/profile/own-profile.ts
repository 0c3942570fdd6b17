import type { UserRecord } from '#contract/identity';
import type { AppearanceUpdate, ProfileUpdateRequest } from '#contract/profile';
import { tehranDayKeyPlus } from '#contract/rules/tehran-day';
import type { PrivacyFlags } from '#contract/settings';
import type { Query, Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { findCity } from '../geo/cities';
import { findUser } from '../identity/users';
import { acceptAllRequests } from '../social/follows';
import type { PictureStore } from '../uploads/picture-store';
import { profilePresets } from './presets';

// Each returns the user's record as it is then.

export async function updateProfile(
  sql: Sql,
  userId: string,
  update: ProfileUpdateRequest,
  now: Date,
): Promise<UserRecord> {
  // Somewhere on earth it is tomorrow already.
  if (update.birthDate && update.birthDate > tehranDayKeyPlus(now, 1)) {
    const message = 'تاریخ تولد نمی‌تواند در آینده باشد.';
    throw new Refusal(400, 'System.Validation', message, [{ field: 'birthDate', message }]);
  }
  const city = findCity(update.cityId);
  const place = { cityId: city?.id ?? null, provinceId: city?.provinceId ?? null };
  return updatePrivacy(sql, userId, { ...update, ...place }, now);
}

export function updatePrivacy(
  sql: Sql,
  userId: string,
  columns: PrivacyFlags | ProfileUpdateRequest,
  now: Date,
): Promise<UserRecord> {
  return sql.begin(async tx => {
    if (columns.isPublic) await acceptAllRequests(tx, userId, now);
    return change(tx, userId, columns);
  });
}

export async function updateAppearance(
  sql: Sql,
  pictures: PictureStore,
  userId: string,
  { avatarPreset, coverPreset, accentColor, clearAvatarUpload, clearCoverUpload }: AppearanceUpdate,
): Promise<UserRecord> {
  const isKnown = (presets: { key: string }[], given?: string) =>
    given === undefined || presets.some(({ key }) => key === given);
  if (!isKnown(profilePresets.avatars, avatarPreset) || !isKnown(profilePresets.covers, coverPreset)) {
    throw new Refusal(400, 'Identity.UnknownPreset', 'این طرح در فهرست نیست.');
  }
  return replacePictures(sql, pictures, userId, {
    ...(avatarPreset && { avatarPreset }),
    ...(coverPreset && { coverPreset }),
    ...(accentColor && { accentColor }),
    ...(clearAvatarUpload && { avatarUrl: null }),
    ...(clearCoverUpload && { coverUrl: null }),
  });
}

interface Look {
  avatarPreset?: string;
  coverPreset?: string;
  accentColor?: string;
  avatarUrl?: string | null;
  coverUrl?: string | null;
}

/** The files of uploaded pictures go when nothing shows them any more. */
export async function replacePictures(sql: Sql, pictures: PictureStore, userId: string, look: Look) {
  const [before, user] = await sql.begin(async tx => {
    const [old] = await tx<[{ avatarUrl: string | null; coverUrl: string | null }]>`
      select avatar_url, cover_url from identity.users where id = ${userId} for update`;
    return [old, await change(tx, userId, look)] as const;
  });
  if (before.avatarUrl !== (user.avatarUrl ?? null)) await pictures.remove(before.avatarUrl);
  if (before.coverUrl !== user.coverUrl) await pictures.remove(before.coverUrl);
  return user;
}

async function change(
  sql: Query,
  userId: string,
  columns: ProfileUpdateRequest | PrivacyFlags | Look,
): Promise<UserRecord> {
  if (Object.keys(columns).length) {
    await sql`update identity.users set ${sql(columns as Record<string, string>)} where id = ${userId}`;
  }
  return findUser(sql, userId);
}
