import type { AppTheme } from './app-theme';
import { colorThemes } from './color-themes';
import { sceneThemes } from './scene-themes';

export const themes: AppTheme[] = [...colorThemes, ...sceneThemes];
export const defaultThemeId = 'ketavo';

/** The first theme stands in for one that is not there. */
export function findTheme(id: string): AppTheme {
  return themes.find(theme => theme.id === id) ?? themes[0]!;
}
