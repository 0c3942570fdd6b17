/*
 * Turns a theme, a mode and the reader's settings into plain data, which can then go two ways:
 * `applyLook` writes it to an element, and `toCssText` makes a string of its style part. `toLook`
 * itself touches no page, so a look can also be made for a mode that isn't showing.
 */
import type { AppTheme } from './app-theme';
import { themeCssVariables, type ThemePalette } from './theme-palette';

/** What the page's root element carries: data attributes and style properties. */
export interface Look {
  data: Record<'theme' | 'mode' | 'scene' | 'motion', string>;
  style: Record<string, string>;
}

interface Reader {
  /** In per cent. */
  fontScale: number;
  reduceMotion: boolean;
}

export function toLook(theme: AppTheme, isDark: boolean, { fontScale, reduceMotion }: Reader): Look {
  const { id, scene } = theme;
  const mode = isDark ? 'dark' : 'light';
  const colors = Object.entries(themeCssVariables).map(([key, property]) => [
    property,
    theme[mode][key as keyof ThemePalette],
  ]);
  // Every look names the same properties, as `applyLook` leaves alone what it isn't given: without
  // the scene keys, an old backdrop would stay.
  return {
    data: {
      theme: id,
      mode,
      scene: scene ? 'on' : 'off',
      motion: reduceMotion ? 'reduced' : 'full',
    },
    style: {
      ...(Object.fromEntries(colors) as Record<string, string>),
      'color-scheme': mode,
      '--font-scale': String(fontScale / 100),
      // An empty value removes the property.
      '--scene-backdrop': scene?.backdrop ?? '',
      '--scene-overlay': scene ? (scene.overlay ?? 'none') : '',
      '--scene-grain': scene?.grain ?? '',
    },
  };
}

export function applyLook(root: HTMLElement, { data, style }: Look) {
  Object.assign(root.dataset, data);
  for (const [property, value] of Object.entries(style)) root.style.setProperty(property, value);
}

export function toCssText(style: Look['style']): string {
  // Empty values only clear an earlier look.
  return Object.entries(style)
    .filter(([, value]) => value)
    .map(([property, value]) => `${property}:${value}`)
    .join(';');
}
