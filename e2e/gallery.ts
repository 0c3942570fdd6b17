import type { Page } from '@playwright/test';
import { test as base } from './own-server';

/** Like the usual `test`, on the development build, which has the gallery. */
export const test = base.extend<object, { clientFolder: string | undefined }>({
  clientFolder: ['dist/gallery', { scope: 'worker' }],
});

export async function openGallery(page: Page) {
  await page.goto('/gallery');
  await page.getByRole('heading', { name: 'نمادها' }).waitFor();
}
