/*
 * Holds the names under which seasonal pictures are found, the badges for occasions and the
 * picture formats that are accepted. It is data without logic: parseSeasonalTheme checks formats
 * against the list here, but lets through any well-formed key, even one that isn't named here.
 */
import type { SeasonAssetFormat } from '#contract/season';

/** The places that the server may send pictures for. A name ends in the size it is drawn in. */
export const seasonAssetKeys = {
  bannerBackground: 'Banner-HomePage-Background-720x240',
  bannerAccessory: 'Banner-HomePage-TavikAccessory-288x260',
  bannerCorner: 'Banner-HomePage-Corner-Left-Bottom-128x128',
  bannerEdgeTop: 'Banner-HomePage-Edge-Top-720x48',
  bannerEdgeBottom: 'Banner-HomePage-Edge-Bottom-720x48',
  bannerParticle: 'Banner-HomePage-Particle-64x64',
  rankBackground: 'Rank-Arena-Background-720x160',
  rankCorner: 'Rank-Arena-Corner-Left-Bottom-96x96',
  rankEdgeTop: 'Rank-Arena-Edge-Top-720x32',
  rankParticle: 'Rank-Arena-Particle-48x48',
  headerBackground: 'Header-Activity-Background-720x120',
  headerEdgeBottom: 'Header-Activity-Edge-Bottom-720x32',
  headerParticle: 'Header-Activity-Particle-48x48',
} as const;

export interface OccasionBadge {
  id: string;
  /**
   * Ends in the size as the keys above do: 'Occasion-Yalda-StartButton-96x96' is drawn at 96 by
   * 96.
   */
  key: string;
}

/** Worn by the start button. Where several fit, the first one is shown. */
export const occasionBadges: readonly OccasionBadge[] = [
  { id: 'yalda', key: 'Occasion-Yalda-StartButton-96x96' },
  { id: 'nowruz', key: 'Occasion-Nowruz-StartButton-96x96' },
  { id: 'chaharshanbe', key: 'Occasion-Chaharshanbe-StartButton-96x96' },
  { id: 'sizdah', key: 'Occasion-Sizdah-StartButton-96x96' },
  { id: 'student-day', key: 'Occasion-StudentDay-StartButton-96x96' },
  { id: 'school-start', key: 'Occasion-SchoolStart-StartButton-96x96' },
  { id: 'teacher-day', key: 'Occasion-TeacherDay-StartButton-96x96' },
  { id: 'exams', key: 'Occasion-Exams-StartButton-96x96' },
  { id: 'konkur', key: 'Occasion-Konkur-StartButton-96x96' },
  { id: 'birthday', key: 'Occasion-Birthday-StartButton-96x96' },
];

/**
 * A picture in a format that isn't listed is left out by parseSeasonalTheme. The type makes sure
 * that each entry is a SeasonAssetFormat but not that the list is complete, so a format added to
 * the type must be added here as well.
 */
export const seasonAssetFormats: readonly SeasonAssetFormat[] = [
  'png',
  'jpeg',
  'gif',
  'webp',
  'svg',
  'lottie',
];
