/** A ready-made picture for people who upload none. */
export interface AvatarPreset {
  key: string;
  name: string;
  /** A CSS background. */
  gradient: string;
  emoji: string;
}

/** A ready-made banner: a gradient with a pattern drawn over it in the accent colour. */
export interface CoverPreset {
  key: string;
  name: string;
  /** A CSS background. */
  gradient: string;
  /** aurora, waves, rays, dots, grid or stars; for any other word nothing is drawn. */
  pattern: string;
  accent: string;
}
