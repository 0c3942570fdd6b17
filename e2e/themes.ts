import type { Page } from '@playwright/test';

/** Light, dark, and a theme with colours of its own. */
export const themes = [
  ['ketavo', 'light'],
  ['ketavo', 'dark'],
  ['aurora-night', 'dark'],
] as const;

/** As if the student had chosen it before. */
export async function setTheme(page: Page, theme: string, mode: string) {
  await page.addInitScript(
    ([theme, mode]) => {
      localStorage.setItem('ketavo_theme', theme);
      localStorage.setItem('ketavo_theme_mode', mode);
    },
    [theme, mode] as const,
  );
}
