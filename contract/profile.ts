import * as z from 'zod';
import { personName, type ProfileFields, type UserRecord } from './identity';
import type { AvatarPreset, CoverPreset } from './profile-presets';
import { MilestoneCategory } from './rules/milestone-category';
import { isInvalidProfileLink, type SocialNetwork } from './rules/social-link';
import type { PrivacyFlags } from './settings';

const TOO_LONG = 'این متن خیلی بلند است.';
const text = (most: number) => z.string().trim().max(most, TOO_LONG);
const optional = (most: number) =>
  text(most)
    .transform(value => value || null)
    .nullable();
/** Kept as typed: an address, or the name that somebody goes by there. */
const link = (network: SocialNetwork) =>
  optional(200).refine(
    typed => !isInvalidProfileLink(network, typed ?? ''),
    'این لینک درست نیست. نشانی کامل یا نام کاربری را بنویس.',
  );
const day = z.iso.date('این تاریخ درست نیست.');
/** As an address writes them, 300 letters take up to nine characters each. */
const LONGEST_ADDRESS = 3000;

export const ProfileUpdateRequest = z.object({
  firstName: personName('نام'),
  lastName: personName('نام‌خانوادگی'),
  bio: optional(300),
  grade: optional(50),
  field: optional(100),
  isPublic: z.boolean(),
  headline: optional(90),
  city: optional(60),
  school: optional(120),
  targetGoal: optional(120),
  birthDate: day.nullable(),
  instagramUrl: link('instagram'),
  telegramUrl: link('telegram'),
  youtubeUrl: link('youtube'),
  websiteUrl: link('website'),
  provinceId: optional(64),
  cityId: optional(64),
});
export type ProfileUpdateRequest = z.infer<typeof ProfileUpdateRequest>;

/** One change of how the profile looks. A preset takes the place of an uploaded picture. */
export const AppearanceUpdate = z.object({
  avatarPreset: text(40).optional(),
  clearAvatarUpload: z.boolean().optional(),
  coverPreset: text(40).optional(),
  clearCoverUpload: z.boolean().optional(),
  accentColor: z
    .string()
    .regex(/^#[0-9a-f]{6}$/i, 'این رنگ درست نیست.')
    .optional(),
});
export type AppearanceUpdate = z.infer<typeof AppearanceUpdate>;

export const MilestoneRequest = z.object({
  title: text(120).min(1, 'یک عنوان بنویس.'),
  description: optional(800),
  occurredOn: day,
  category: z.enum(MilestoneCategory),
  linkUrl: z
    .url({ protocol: /^https?$/, error: 'این لینک درست نیست.' })
    .max(LONGEST_ADDRESS, TOO_LONG)
    .nullable(),
  isPinned: z.boolean(),
  isPublic: z.boolean(),
});
export type MilestoneRequest = z.infer<typeof MilestoneRequest>;

export const UserAddress = z.object({ id: z.string().max(64) });
export const HandleAddress = z.object({ handle: z.string().max(64) });
export const MilestoneAddress = z.object({ id: z.uuid() });

export const TimelineQuery = z.object({
  take: z.coerce.number().int().min(1).max(50).default(20),
  /** As the page before gave it: a day, and a number that orders what happened on it. */
  cursor: z
    .string()
    .regex(/^\d{4}-\d\d-\d\d\.\d{1,15}$/)
    .optional(),
});

/** How the viewer stands towards another user: a pending one waits for the other's approval. */
export type FollowStatus = 'None' | 'Pending' | 'Accepted';

/** A profile as one viewer may see it: what its owner hides is empty or 0. */
export interface UserProfileView extends Omit<ProfileFields, 'birthDate' | 'provinceId' | 'cityId'> {
  id: string;
  firstName: string;
  lastName: string;
  fullName: string;
  username: string | null;
  handle: string | null;
  avatarUrl: string | null;
  avatarPreset: string | null;
  createdAt: string;
  isSelf: boolean;
  /** Whether this viewer may see more than the name and the picture. */
  canView: boolean;
  followStatus: FollowStatus;
  followersCount: number;
  followingCount: number;
  milestonesCount: number;
  level: number;
  totalXp: number;
  streak: number;
  totalStudyMinutes: number;
}

export interface PublicProfilePreview {
  userId: string;
  displayName: string;
  avatarUrl: string | null;
}

export interface ProfilePresets {
  covers: CoverPreset[];
  avatars: AvatarPreset[];
  accentColors: string[];
}

export interface MilestoneRecord {
  id: string;
  title: string;
  description: string | null;
  occurredOn: string;
  category: MilestoneCategory | null;
  icon: string | null;
  color: string | null;
  linkUrl: string | null;
  isPinned: boolean;
  isPublic: boolean;
}

/** A milestone, or a day of study, which has minutes. */
export interface TimelineItem extends MilestoneRecord {
  kind: 'Milestone' | 'StudyDay';
  minutes: number;
}

export interface TimelinePage {
  items: TimelineItem[];
  nextCursor: string | null;
  hasMore: boolean;
}

export interface ProfileEndpoints {
  'PUT /identity/profile': { body: ProfileUpdateRequest; reply: UserRecord };
  'PUT /identity/profile/privacy': { body: PrivacyFlags; reply: UserRecord };
  'PUT /identity/profile/appearance': { body: AppearanceUpdate; reply: UserRecord };
  /** The picture stands in the form's field `file`. */
  'POST /identity/profile/avatar': { body: FormData; reply: UserRecord };
  'POST /identity/profile/cover': { body: FormData; reply: UserRecord };
  'GET /identity/profile/presets': { reply: ProfilePresets };

  'POST /identity/profile/milestones': { body: MilestoneRequest; reply: MilestoneRecord };
  'PUT /identity/profile/milestones/:id': { body: MilestoneRequest; reply: MilestoneRecord };
  'DELETE /identity/profile/milestones/:id': { reply: void };

  'GET /identity/users/:id/profile': { reply: UserProfileView };
  'GET /identity/users/:id/milestones': { reply: MilestoneRecord[] };
  'GET /identity/users/:id/timeline': { query: { take?: number; cursor?: string }; reply: TimelinePage };
  'GET /identity/public/users/:handle': { reply: PublicProfilePreview };
}
