import * as z from 'zod';
import { isPasswordValid, normalizeName, validateName } from './rules/credentials';
import { digitsOnly, toLatinDigits } from './rules/digits';
import { isValidMobile, normalizeMobile } from './rules/mobile';
import type { AccountStatus, UserRole } from './rules/user';
import { usernamePattern } from './rules/username';
import type { PrivacyFlags } from './settings';

const text = z.string({ error: 'این بخش را پر کنید.' });

const phone = text
  .max(40, 'شماره موبایل درست نیست.')
  .refine(isValidMobile, 'شماره موبایل ۱۱ رقم دارد و با ۰۹ شروع می‌شود.')
  .transform(typed => normalizeMobile(typed));

const code = text
  .max(40, 'کد شش رقم دارد.')
  .transform(digitsOnly)
  .refine(digits => digits.length === 6, 'کد شش رقم دارد.');

const TOO_LONG = 'رمز عبور خیلی بلند است.';
const newPassword = text
  .max(200, TOO_LONG)
  .refine(isPasswordValid, 'رمز عبور باید حداقل ۸ حرف، یک حرف انگلیسی و یک عدد انگلیسی داشته باشد.');

export const personName = (label: string) =>
  text
    .max(200, `${label} نباید بیشتر از ۵۰ حرف باشد.`)
    .transform(normalizeName)
    .superRefine((value, context) => {
      const message = validateName(value, label, true);
      if (message) context.addIssue({ code: 'custom', message });
    });

export const Registration = z.object({
  firstName: personName('نام'),
  lastName: personName('نام‌خانوادگی'),
  phone,
  password: newPassword,
});
export type Registration = z.infer<typeof Registration>;

export const Credentials = z.object({
  phone,
  password: text.min(1, 'رمز عبور را وارد کنید.').max(200, TOO_LONG),
});
export type Credentials = z.infer<typeof Credentials>;

/** What a one-time code is good for. */
export const CodePurpose = z.enum(['Login', 'ResetPassword']);
export type CodePurpose = z.infer<typeof CodePurpose>;

export const CodeRequest = z.object({ phone, purpose: CodePurpose.default('Login') });
export type CodeRequest = z.infer<typeof CodeRequest>;

export const CodeEntry = z.object({ phone, code });
export type CodeEntry = z.infer<typeof CodeEntry>;

/** Shows that a device made a registration, so that the account opens with the password chosen there. */
const receipt = z.uuid().nullish().catch(null);
/** What a registration answers to devices that keep no cookies. */
export interface RegistrationReceipt {
  receipt: string;
}

export const Verification = CodeEntry.extend({ receipt });

export const PasswordReset = CodeEntry.extend({ newPassword });
export type PasswordReset = z.infer<typeof PasswordReset>;

export const UsernameChoice = z.object({
  username: text
    .transform(typed => toLatinDigits(typed).trim().replace(/^@/, ''))
    .refine(
      username => usernamePattern.test(username),
      'نام کاربری باید بین ۳ تا ۳۰ حرف باشد و فقط حرف انگلیسی، عدد و خط زیر (_) داشته باشد.',
    ),
});
export type UsernameChoice = z.infer<typeof UsernameChoice>;

/** Absent in browsers, which send a cookie instead. */
const refreshToken = z.string().max(200).nullish();
export const RefreshRequest = z.object({ token: refreshToken }).nullish();
export const LogoutRequest = z
  .object({
    refreshToken,
    /** Also that anybody was ever signed in on this device. */
    forgetDevice: z.boolean().optional(),
  })
  .nullish();

/** The user as the device keeps it, the phone number masked there. */
export interface DisplayCopy {
  id: string;
  firstName: string;
  lastName: string;
  fullName: string;
  username?: string;
  /** Leads to the public profile: /u/handle. */
  handle: string | null;
  avatarUrl?: string;
  avatarPreset: string | null;
  role: UserRole;
  status: AccountStatus;
  phone: string;
}

/** What a user tells about themselves; absent until the full record has come from the server. */
export interface ProfileFields extends PrivacyFlags {
  headline: string | null;
  bio: string | null;
  grade: string | null;
  field: string | null;
  school: string | null;
  city: string | null;
  provinceId: string | null;
  cityId: string | null;
  targetGoal: string | null;
  /** yyyy-mm-dd */
  birthDate: string | null;
  instagramUrl: string | null;
  telegramUrl: string | null;
  youtubeUrl: string | null;
  websiteUrl: string | null;
  coverUrl: string | null;
  coverPreset: string | null;
  accentColor: string | null;
}

/** The signed-in user. `createdAt` is empty until the full record has come from the server. */
export interface UserRecord extends DisplayCopy, Partial<ProfileFields> {
  createdAt: string;
}

/** What a sign-in, a verified code and a refresh answer. */
export interface SessionPayload {
  accessToken: string;
  /** Left out by our server: the client then counts 20 minutes on its own clock, however wrong that is. */
  expiresAt?: string;
  /** Only for devices that keep it themselves. In browsers it is a cookie that no script can read. */
  refreshToken?: string;
  user: UserRecord;
}

export interface IdentityEndpoints {
  'GET /identity/me': { reply: UserRecord };
  'POST /identity/username': { body: UsernameChoice; reply: UserRecord };
  /** Browsers get the receipt as a cookie instead. */
  'POST /identity/register': { body: Registration; reply: RegistrationReceipt | null };
  'POST /identity/login': { body: Credentials; reply: SessionPayload };
  'POST /identity/otp/send': { body: z.input<typeof CodeRequest>; reply: void };
  'POST /identity/otp/verify': { body: z.input<typeof Verification>; reply: SessionPayload };
  'POST /identity/otp/check': { body: CodeEntry; reply: void };
  'POST /identity/forgot-password': { body: PasswordReset; reply: void };
  'POST /identity/refresh': { body?: { token?: string }; reply: SessionPayload };
  'POST /identity/logout': { body?: { refreshToken?: string; forgetDevice?: boolean }; reply: void };
}
