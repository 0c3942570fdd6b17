/*
 * Joins both theme lists, colors first, and registers them in `knownThemes` on import.
 */
import { colorThemes } from './color-themes';
import { knownThemes } from './known-themes';
import { sceneThemes } from './scene-themes';

export const themes = [...colorThemes, ...sceneThemes];
knownThemes.set(themes);
