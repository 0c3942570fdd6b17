import AxeBuilder from '@axe-core/playwright';
import { expect, type Page } from '@playwright/test';
import { changeTheme, themes } from './themes';

/** Waits until all that fades in has done so, as its contrast is too low on the way. */
async function waitUntilShown(page: Page) {
  const isFading = () =>
    !!document.getElementById('app-splash') ||
    document
      .getAnimations()
      .some(
        ({ playState, effect }) =>
          playState === 'running' &&
          effect instanceof KeyframeEffect &&
          Number(effect.getComputedTiming().endTime) < 2000 &&
          effect.getKeyframes().some(frame => 'opacity' in frame),
      );
  await expect.poll(() => page.evaluate(isFading)).toBe(false);
}

/** What on the page, or in a place of it, shuts somebody out. */
export async function findAccessibilityFaults(page: Page, place = 'html', except?: string) {
  await waitUntilShown(page);
  const axe = new AxeBuilder({ page })
    .include(place)
    // Only what is looked at below: no list of all that is right, and no copy of the styles, which no rule here reads.
    .options({ resultTypes: ['violations'], selectors: false, preload: { assets: ['media'] } })
    .disableRules('meta-viewport') // the page's scale is fixed, since the app has a text size of its own
    .setLegacyMode(); // the other one opens a second page for the sake of frames, and takes three times as long
  if (except) axe.exclude(except);
  const { violations } = await axe.analyze();
  return violations.map(({ id, nodes }) => [id, ...nodes.map(({ html }) => html)]);
}

/** The same in light, in dark and in a theme with colours of its own, or in these. */
export async function findFaultsInThemes(
  page: Page,
  place?: string,
  among: readonly (readonly [theme: string, mode: string])[] = themes,
) {
  const faults: string[][] = [];
  for (const [theme, mode] of among) {
    await changeTheme(page, theme, mode);
    for (const fault of await findAccessibilityFaults(page, place)) faults.push([theme, mode, ...fault]);
  }
  return faults;
}
