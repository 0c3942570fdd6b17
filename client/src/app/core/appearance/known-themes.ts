import { signal } from '@angular/core';
import type { AppTheme } from './app-theme';
import { toColorTheme } from './color-theme';

export const defaultTheme = toColorTheme({
  id: 'ketavo',
  name: 'کتاوو',
  tagline: 'آبی اصیل پلتفرم',
  light: '#2563EB #1D4ED8 #EFF6FF #DBEAFE #BFDBFE #14B8A6',
  dark: '#4F8DF7 #3B7BEA #15243D #1B2F4E #2B4A78 #2DD4BF',
});

/** Only the default one until `themes.ts` has been loaded, which most starts can do without. */
export const knownThemes = signal<readonly AppTheme[]>([defaultTheme]);
