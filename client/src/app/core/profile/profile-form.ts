/*
 * Turns a user's record into a form, checks the form and turns it back into requests. `texts`
 * gives both the type and the defaults of the text fields, so a field added there reaches the form
 * by itself, but toProfileUpdate names its fields one by one and has to be extended by hand. Texts
 * are never null inside the form: withDefaults fills them in on the way in, and toProfileUpdate
 * makes blank optional ones null on the way out.
 */
import type { UserRecord } from '#contract/identity';
import type { ProfileUpdateRequest } from '#contract/profile';
import { validateName } from '#contract/rules/credentials';
import { foldPersianText } from '#contract/rules/persian-text';
import { openProfile, privacyFlags } from '#contract/rules/privacy';
import { isInvalidProfileLink, socialFields } from '#contract/rules/social-link';
import { usernamePattern } from '#contract/rules/username';
import type { PrivacyFlags } from '#contract/settings';
import { isoDayKey } from '#app/shared/persian/dates';
import { normaliseUsernameInput } from './profile-rules';

const texts = {
  firstName: '',
  lastName: '',
  username: '',
  headline: '',
  bio: '',
  grade: '',
  field: '',
  school: '',
  city: '',
  targetGoal: '',
  instagramUrl: '',
  telegramUrl: '',
  youtubeUrl: '',
  websiteUrl: '',
};

/** The profile as its owner edits it: nothing is missing, only empty. */
export type ProfileForm = typeof texts &
  PrivacyFlags & {
    /**
     * Null means that none is chosen; these two are no texts and have no empty form.
     */
    provinceId: string | null;
    cityId: string | null;
    /** yyyy-mm-dd, or empty. */
    birthDate: string;
  };
export type ProfileFormErrors = Partial<Record<keyof ProfileForm, string>>;

/** The tab of the editor that holds a field which can be wrong. */
export const profileFieldTab: Partial<Record<keyof ProfileForm, 'info' | 'links'>> = {
  firstName: 'info',
  lastName: 'info',
  username: 'info',
  birthDate: 'info',
  instagramUrl: 'links',
  telegramUrl: 'links',
  youtubeUrl: 'links',
  websiteUrl: 'links',
};

/**
 * The birth date is cut and not parsed, so '2008-03-01T00:00:00Z' gives '2008-03-01' in any time
 * zone, and a missing one gives an empty text.
 */
export function toProfileForm(user: Partial<UserRecord> | null | undefined): ProfileForm {
  return {
    ...withDefaults(texts, user),
    ...withDefaults(openProfile, user),
    provinceId: user?.provinceId ?? null,
    cityId: user?.cityId ?? null,
    birthDate: (user?.birthDate ?? '').slice(0, 10),
  };
}

function withDefaults<T extends object>(defaults: T, record: object | null | undefined): T {
  // Names that the defaults don't have are dropped, so the rest of the record stays out of the
  // form. A null is dropped too, which leaves the default: `bio: null` gives an empty bio.
  const known = Object.entries(record ?? {}).filter(([name, value]) => name in defaults && value !== null);
  return { ...defaults, ...Object.fromEntries(known) };
}

/** What is wrong, by field and in the order of the form. */
export function validateProfileForm(form: ProfileForm, today = new Date()): ProfileFormErrors {
  const errors: ProfileFormErrors = {};
  // A blank name is caught first and gets a message of its own; validateName sees only names with
  // something in them.
  const firstName = form.firstName.trim() ? validateName(form.firstName, 'نام', true) : 'نام را بنویس.';
  if (firstName) errors.firstName = firstName;
  const lastName = form.lastName.trim()
    ? validateName(form.lastName, 'نام‌خانوادگی', true)
    : 'نام خانوادگی را بنویس.';
  if (lastName) errors.lastName = lastName;
  const username = normaliseUsernameInput(form.username);
  if (username && !usernamePattern.test(username)) {
    errors.username = 'نام کاربری باید بین ۳ تا ۳۰ حرف باشد و فقط حرف انگلیسی، عدد و خط زیر (_) داشته باشد.';
  }
  for (const [field, network] of entriesOf(socialFields)) {
    if (isInvalidProfileLink(network, form[field])) {
      errors[field] = 'این لینک درست نیست. نشانی کامل یا نام کاربری را بنویس.';
    }
  }
  // Both sides are yyyy-mm-dd, so comparing texts compares days: '2026-11-11' is after
  // '2026-11-10'. An empty date sorts before any day and passes.
  if (form.birthDate > isoDayKey(today)) errors.birthDate = 'تاریخ تولد نمی‌تواند در آینده باشد.';
  return errors;
}

/** Username and the flags about the parts of the profile are saved by requests of their own. */
export function toProfileUpdate(form: ProfileForm): ProfileUpdateRequest {
  const text = (value: string) => value.trim() || null;
  const link = (value: string) => text(foldPersianText(value));
  return {
    firstName: form.firstName.trim(),
    lastName: form.lastName.trim(),
    bio: text(form.bio),
    grade: text(form.grade),
    field: text(form.field),
    isPublic: form.isPublic,
    headline: text(form.headline),
    city: text(form.city),
    school: text(form.school),
    targetGoal: text(form.targetGoal),
    birthDate: form.birthDate || null,
    instagramUrl: link(form.instagramUrl),
    telegramUrl: link(form.telegramUrl),
    youtubeUrl: link(form.youtubeUrl),
    websiteUrl: link(form.websiteUrl),
    provinceId: form.provinceId,
    cityId: form.cityId,
  };
}

export function toPrivacyFlags(form: PrivacyFlags): PrivacyFlags {
  // Only the listed flags are copied, so a whole ProfileForm can be given without its texts
  // getting into the request.
  return Object.fromEntries(privacyFlags.map(flag => [flag, form[flag]])) as PrivacyFlags;
}

function entriesOf<T extends object>(record: T) {
  // Object.entries types its keys as plain strings; the cast ties each key to its own value, so
  // that `form[field]` and `errors[field]` type-check in the loop above.
  return Object.entries(record) as { [Key in keyof T]: [Key, T[Key]] }[keyof T][];
}
