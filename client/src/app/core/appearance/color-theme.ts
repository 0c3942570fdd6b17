import type { AppTheme } from './app-theme';
import { darkNeutrals, lightNeutrals, toBrand } from './theme-palette';

export interface ColorThemeSource {
  id: string;
  name: string;
  tagline: string;
  light: string;
  dark: string;
  /** The frame's surface, line and chosen item in the dark, where they differ from the neutral ones. */
  chrome?: string;
}

export function toColorTheme({ id, name, tagline, light, dark, chrome }: ColorThemeSource): AppTheme {
  const brand = toBrand(light);
  return {
    id,
    name,
    tagline,
    group: 'color',
    swatch: `linear-gradient(135deg, ${brand.primary}, ${brand.accent})`,
    light: { ...lightNeutrals, ...brand },
    dark: { ...darkNeutrals, ...toBrand(dark), ...(chrome && toChrome(chrome)) },
  };
}

function toChrome(colors: string) {
  const [chrome = '', chromeBorder = '', chromeActive = ''] = colors.split(' ');
  return { chrome, chromeBorder, chromeActive };
}
