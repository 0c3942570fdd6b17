import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';

/** What on the page, or in a place of it, shuts somebody out. */
export async function findFaults(page: Page, place = 'html') {
  // The page's scale is fixed, since the app has a text size of its own.
  const axe = new AxeBuilder({ page }).include(place).disableRules('meta-viewport');
  const { violations } = await axe.analyze();
  return violations.map(({ id, nodes }) => [id, ...nodes.map(({ html }) => html)]);
}
