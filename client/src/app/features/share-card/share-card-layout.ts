import { clamp } from '#contract/rules/clamp';

export type ShareCardVariant = 'story' | 'square';

/** What the picture of a student's progress shows. */
export interface ShareCardData {
  /** May be empty. */
  fullName: string;
  /** Without "@". */
  username: string | null;
  avatarUrl: string | null;
  level: number;
  /** From 0 to 1. */
  levelProgress: number;
  totalXp: number;
  streak: number;
  todayMinutes: number;
  totalStudyMinutes: number;
  badges: readonly { icon: string; name: string }[];
}

/** Lengths of the card. It is always 1080 wide while it is drawn, whatever the size of the picture. */
export interface ShareCardLayout {
  w: number;
  h: number;
  margin: number;
  /** What stays free above and below: apps lay their own buttons over a story. */
  safeTop: number;
  safeBottom: number;
  logo: number;
  brandFont: number;
  avatarR: number;
  nameFont: number;
  userFont: number;
  heroFont: number;
  cardH: number;
  cardValue: number;
  badge: number;
}

export const shareCardLayouts: Record<ShareCardVariant, ShareCardLayout> = {
  story: {
    w: 1080,
    h: 1920,
    margin: 70,
    safeTop: 210,
    safeBottom: 230,
    logo: 84,
    brandFont: 46,
    avatarR: 124,
    nameFont: 64,
    userFont: 34,
    heroFont: 190,
    cardH: 170,
    cardValue: 56,
    badge: 92,
  },
  square: {
    w: 1080,
    h: 1080,
    margin: 70,
    safeTop: 64,
    safeBottom: 64,
    logo: 58,
    brandFont: 36,
    avatarR: 68,
    nameFont: 50,
    userFont: 28,
    heroFont: 116,
    cardH: 108,
    cardValue: 44,
    badge: 66,
  },
};

export const SHOWN_BADGES = 5;
export const NO_NAME = 'کاربر کتاوو';

const MIN_GAP = 14;
const LARGEST_GAP = 64;

/** In pixels. */
export function shareCardSize(variant: ShareCardVariant, scale: number) {
  const { w, h } = shareCardLayouts[variant];
  return { width: Math.round(w * scale), height: Math.round(h * scale) };
}

/** Spreads blocks over the height of the card: where the first one starts, and the gap between two. */
export function placeBlocks({ h, safeTop, safeBottom }: ShareCardLayout, heights: readonly number[]) {
  const room = h - safeTop - safeBottom;
  const total = heights.reduce((sum, height) => sum + height, 0);
  const gaps = heights.length - 1;
  const gap = clamp((room - total) / Math.max(1, gaps), MIN_GAP, LARGEST_GAP);
  return { top: safeTop + Math.max(0, (room - total - gap * gaps) / 2), gap };
}
