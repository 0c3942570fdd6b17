import type { ThemePalette } from './theme-palette';

export interface AppTheme {
  id: string;
  name: string;
  tagline: string;
  group: 'color' | 'scene';
  /** A CSS gradient that shows the theme on its card. */
  swatch: string;
  /** The same palette as `dark` in a scene theme. */
  light: ThemePalette;
  dark: ThemePalette;
  scene?: Scene;
}

/** What stands behind all content, as CSS background images. */
export interface Scene {
  backdrop: string;
  /** Laid over the backdrop, in small tiles. */
  overlay?: string;
  /** Laid over both, so that no stripes show. */
  grain: string;
}
