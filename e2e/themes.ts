import { expect, type Page } from '@playwright/test';

/** Light, dark, and a theme with colours of its own. */
export const themes = [
  ['ketavo', 'light'],
  ['ketavo', 'dark'],
  ['aurora-night', 'dark'],
] as const;

/** As if the student had just chosen it in another tab. */
export async function changeTheme(page: Page, theme: string, mode: string) {
  await page.evaluate(
    ([theme, mode]) => {
      localStorage.setItem('ketavo_theme', theme);
      localStorage.setItem('ketavo_theme_mode', mode);
      dispatchEvent(new StorageEvent('storage', { key: 'ketavo_looks' }));
    },
    [theme, mode] as const,
  );
  await expect(page.locator(`html[data-theme=${theme}][data-mode=${mode}]`)).toBeAttached();
}
