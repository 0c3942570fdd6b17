/*
 * Turns the raw fields of rooms, members and times into the Persian labels, icons and colours to
 * be shown. Nothing is stored between calls, but `relativeAgo` and, unless told otherwise,
 * `dayLabel` read the clock. Rooms without a valid colour of their own and avatars both draw on
 * `themeColor`. Times that can't be read give null or an empty string.
 */
import { toPersianDigits } from '#contract/rules/digits';
import type { RoomSummary } from '#contract/rooms';
import { jalaliMonthNames } from '#app/shared/persian/dates';
import { toJalali } from '#app/shared/persian/jalali';
import { roomIconForTitle } from './room-emoji';

/**
 * Exactly six digits, because `accentKeepPercent` cuts the colour into three pairs.
 */
const HEX_COLOR = /^#[\da-f]{6}$/i;
const COLORS = 6;

/** The same text always gets the same of the theme's colours for rooms. */
export function themeColor(text: string): string {
  let hash = 0;
  // `Math.imul` multiplies within 32 bits and `>>> 0` makes the result unsigned, so the remainder
  // is never negative. For "ab": 97 * 31 + 98 = 3105, 3105 % 6 = 3, which gives colour 4.
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) >>> 0;
  return `var(--color-room-${(hash % COLORS) + 1})`;
}

export function roomAccent({ id, accentColor }: Pick<RoomSummary, 'id' | 'accentColor'>): string {
  const chosen = accentColor?.trim() ?? '';
  return HEX_COLOR.test(chosen) ? chosen : themeColor(id);
}

/**
 * With `||`, an icon of nothing but spaces also gives way to the one found from the title.
 */
export const roomIcon = ({ icon, title }: Pick<RoomSummary, 'icon' | 'title'>): string =>
  icon?.trim() || roomIconForTitle(title);

export interface RoomBadge {
  label: string;
  icon: string | null;
  tone: 'private' | 'unlisted' | 'public';
}

export function roomVisibilityBadge(visibility: string | null | undefined, isPublic: boolean): RoomBadge {
  // An empty text falls back to the flag as a missing one does. Any other unknown value ends in
  // the public badge, whatever the flag says.
  const known = visibility?.toLowerCase() || (isPublic ? 'public' : 'private');
  if (known === 'private') return { label: 'خصوصی', icon: 'lock', tone: 'private' };
  if (known === 'unlisted') return { label: 'فقط با لینک', icon: 'link', tone: 'unlisted' };
  return { label: 'عمومی', icon: null, tone: 'public' };
}

type Places = Pick<RoomSummary, 'memberCount' | 'capacity'>;

/**
 * A capacity of 0 is divided as 1, and an overfull room stays at 100. With 3 of 8 places taken,
 * 37.5 is rounded to 38.
 */
export const roomFillPercent = ({ memberCount, capacity }: Places): number =>
  Math.min(100, Math.round((memberCount / Math.max(capacity, 1)) * 100));

export const roomCapacityLabel = ({ memberCount, capacity }: Places): string =>
  `${faNumber(memberCount)} از ${faNumber(capacity)} نفر`;

export const isRoomFull = ({ memberCount, capacity }: Places): boolean => memberCount >= capacity;

export const faNumber = (value: number | string): string => toPersianDigits(value);

export const onlineNowLabel = (count: number): string | null =>
  count > 0 ? `${faNumber(count)} نفر الان` : null;

/** Null for what is older than a month. */
export function relativeAgo(time: string | null | undefined): string | null {
  // A missing time is parsed as empty text, which gives NaN and so null.
  const passed = Date.now() - Date.parse(time ?? '');
  if (Number.isNaN(passed)) return null;
  // Each unit is rounded down from the one before: 90 minutes are 1 hour, and 47 hours are 1 day.
  const minutes = Math.floor(passed / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return 'همین حالا';
  if (minutes < 60) return `${faNumber(minutes)} دقیقه پیش`;
  if (hours < 24) return `${faNumber(hours)} ساعت پیش`;
  return days < 30 ? `${faNumber(days)} روز پیش` : null;
}

/** Null for ordinary members. */
export function memberRoleLabel(role: string | null | undefined): string | null {
  const known = role?.toLowerCase();
  return known === 'owner' ? 'میزبان' : known === 'moderator' ? 'مدیر' : null;
}

export function displayNameOrDefault(name: string | null | undefined): string {
  const trimmed = name?.trim() ?? '';
  // A name needs at least one letter or digit of any script; one made only of dots or emoji gets
  // the default.
  return /[\p{L}\p{N}]/u.test(trimmed) ? trimmed : 'کاربر';
}

/** Behind the letter of a person without a picture: deep enough for white, in light and dark. */
export function avatarTint(userId: string): string {
  // Only the hue differs between people: lightness is fixed for each end of the gradient, and
  // chroma is capped at 0.15.
  const shade = (lightness: number) => `oklch(from ${themeColor(userId)} ${lightness} min(c, 0.15) h)`;
  return `linear-gradient(135deg, ${shade(0.57)}, ${shade(0.47)})`;
}

/**
 * Keys must be lower case, since the reason is lowered before the lookup. A reason without an
 * entry gets the general sentence.
 */
const ACCESS_MESSAGES = new Map([
  ['banned', 'شما از این اتاق حذف شده‌اید.'],
  ['not-member', 'دیگر عضو این اتاق نیستید.'],
  ['closed', 'این اتاق بسته شده است.'],
  ['missing', 'این اتاق دیگر وجود ندارد.'],
  ['left', 'از این اتاق خارج شدید.'],
]);

/** Why the student can't be in a room any more. */
export const roomAccessMessage = (reason: string | null | undefined): string =>
  ACCESS_MESSAGES.get(reason?.toLowerCase() ?? '') ?? 'دسترسی شما به این اتاق برقرار نیست.';

const DARK_BASE = [10, 15, 30];
const MIN_CONTRAST = 4.5;

/** How much of the accent, in percent, can lie over the dark background with white text staying readable on it. */
export function accentKeepPercent(accent: string, isDark: boolean): number {
  const color = accent.trim();
  if (!HEX_COLOR.test(color)) return isDark ? 55 : 100; // the theme's colours are lighter in the dark
  const channels = [1, 3, 5].map(start => parseInt(color.slice(start, start + 2), 16));
  // Goes down from the full accent and takes the first share that passes. Yellow, #FFFF00, reaches
  // a contrast of about 3.9 at 50 percent and 4.52 at 45, so 45 is returned.
  for (let percent = 100; percent >= 25; percent -= 5) {
    const mixed = channels.map((channel, i) => (channel * percent + DARK_BASE[i]! * (100 - percent)) / 100);
    // 1.05 is the luminance of white, 1, plus the same 0.05 that is added to the background.
    if (1.05 / (luminance(mixed) + 0.05) >= MIN_CONTRAST) return percent;
  }
  return 20;
}

/**
 * Relative luminance from 0 for black to 1 for white. The channels are made linear before they are
 * weighted, as the contrast ratio requires.
 */
function luminance(channels: number[]): number {
  const [red, green, blue] = channels.map(channel => {
    const share = channel / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** Tells days apart on this device; empty for what is no time. */
export function dayKey(time: string): string {
  const date = new Date(time);
  // The month counts from 0 and nothing is padded, so 25 March 2026 gives "2026-2-25": good for
  // comparing, not for showing.
  return Number.isNaN(date.getTime()) ? '' : `${date.getFullYear()}-${date.getMonth()}-${date.getDate()}`;
}

/** امروز، دیروز، ۱ فروردین, and the year if it is another one. */
export function dayLabel(time: string, now = new Date()): string {
  const key = dayKey(time);
  if (!key) return '';
  if (key === dayKey(now.toISOString())) return 'امروز';
  // Counted by the calendar, not by 24 hours, so a clock change can't skip a day. On the first of
  // a month, day 0 becomes the last of the month before.
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (key === dayKey(yesterday.toISOString())) return 'دیروز';
  const { jy, jm, jd } = toJalali(new Date(time));
  // Persian years are compared, so the label can need a year although the Gregorian one is the
  // same.
  const year = jy === toJalali(now).jy ? '' : ` ${jy}`;
  // `jm` begins at 1, the list of names at 0.
  return faNumber(`${jd} ${jalaliMonthNames[jm - 1]}${year}`);
}
