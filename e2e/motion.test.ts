/*
 * Signs up one student, stores the app's own setting against motion in the browser, then loads
 * each screen in turn and waits until no animation is running in its document. Local storage
 * outlives page loads, so one write serves the whole loop.
 */
import { expect, test } from '@playwright/test';
import { signUp } from './student';

const screens = [
  ...['home', 'study', 'activity', 'tavik', 'analytics', 'profile', 'planning', 'knowledge', 'search'],
  ...['calendar', 'settings', 'tools', 'leaderboard', 'rooms', 'invite'],
];

test('with motion switched off in the settings nothing moves on any screen', async ({ page }) => {
  // The system preference allows motion here, so stillness can be due to the app's setting alone.
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await signUp(page);
  await page.evaluate(() => localStorage.setItem('ketavo_reduce_motion', '1'));
  for (const screen of screens) {
    await page.goto(`/${screen}`);
    await expect(page.locator('html')).toHaveAttribute('data-motion', 'reduced');
    await expect(page.locator('#app-splash')).toHaveCount(0);
    // Polled, since an animation may still be ending. Each one is described by tag, class and
    // pseudo-element, so that a failure names what moves.
    const moving = () =>
      page.evaluate(() =>
        document
          .getAnimations()
          .filter(({ playState }) => playState === 'running')
          .map(({ effect }) => {
            const { target, pseudoElement } = effect as KeyframeEffect;
            return `${target?.tagName} ${target?.className.toString()} ${pseudoElement ?? ''}`;
          }),
      );
    await expect.poll(moving, { message: `/${screen}` }).toEqual([]);
  }
});
