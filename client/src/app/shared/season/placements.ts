import { seasonAssetKeys } from '#app/core/season/season-assets';

/** The surfaces that dress up: the coach's banner, the user's rank card and the header of the activity page. */
export type SeasonPlacement = 'banner' | 'rank' | 'header';

interface Slots {
  background: string;
  particle: string;
  corner?: string;
  edgeTop?: string;
  edgeBottom?: string;
}

const keys = seasonAssetKeys;

/** Where each surface has room for the server's pictures. */
export const placementSlots: Record<SeasonPlacement, Slots> = {
  banner: {
    background: keys.bannerBackground,
    particle: keys.bannerParticle,
    corner: keys.bannerCorner,
    edgeTop: keys.bannerEdgeTop,
    edgeBottom: keys.bannerEdgeBottom,
  },
  rank: {
    background: keys.rankBackground,
    particle: keys.rankParticle,
    corner: keys.rankCorner,
    edgeTop: keys.rankEdgeTop,
  },
  header: {
    background: keys.headerBackground,
    particle: keys.headerParticle,
    edgeBottom: keys.headerEdgeBottom,
  },
};
