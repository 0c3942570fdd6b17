/*
 * Clicks through the gallery's themes and, inside the page, works out the contrast ratio of the
 * listed words on their backgrounds. A plain theme is measured in a light and a dark mode on its
 * own background colour, a scene only in the dark one, on the lightest spot of a screenshot. Pairs
 * that fall short are gathered and compared with an empty list at the very end, so one run names
 * them all.
 */
import { expect, type Page } from '@playwright/test';
import sharp from 'sharp';
import { openGallery, test } from './gallery';

/**
 * Ratios run from 1, for two equal colours, to 21, for black on white: 1.05 / 0.05.
 */
const LEAST = 4.5;

/**
 * Stays a `var()` until `measure` resolves it in the page, so the same pairs follow whichever
 * theme and mode are switched on.
 */
const color = (name: string) => `var(--color-${name})`;
const paper = ['bg', 'surface', 'surface-raised', 'subtle'].map(color);

/** Words, and what they are read on: one layer or several, the lowest first. */
const pairs: [words: string, ...layers: string[]][] = [
  ...['text', 'text-soft', 'text-muted', 'primary-text', 'error'].map((words): [string] => [color(words)]),
  ...paper.flatMap(sheet =>
    [
      'text',
      'text-2',
      'text-soft',
      'text-muted',
      'primary-text',
      'error',
      'success',
      'warning',
      'orange',
      'purple',
    ].map((words): [string, string] => [color(words), sheet]),
  ),
  [color('text-soft'), color('surface'), color('subtle-2')],
  [color('primary-text'), color('surface'), color('primary-tint')],
  [color('text-soft'), color('surface'), color('primary-tint')],
  [color('text'), color('surface'), color('primary-tint-2')],
  [color('on-primary'), color('primary-fill')],
  [color('on-primary'), color('primary-fill-hover')],
  [color('on-accent'), color('accent')],
  [color('chrome-text'), color('chrome')],
  [color('chrome-muted'), color('chrome')],
  [color('chrome-text'), color('chrome'), color('chrome-active')],
  ['#ffffff', '#dc2626'],
];

test('words can be read in every theme, light and dark', async ({ page }) => {
  await openGallery(page);
  // Or all widgets would be drawn anew in each theme. In a short page gradients are rounded otherwise.
  await page.addStyleTag({
    content:
      '.card:not(:has([aria-label=پوسته])) { content-visibility: hidden; contain-intrinsic-height: 100vh }',
  });
  const themes = page.getByRole('group', { name: 'پوسته' }).getByRole('button');
  const faults: string[] = [];

  for (const theme of await themes.all()) {
    await theme.click();
    const isScene = (await page.locator('html').getAttribute('data-scene')) === 'on';
    // Measured once for a theme, before its modes; a plain theme hands over a variable instead,
    // which changes with the mode.
    const ground = isScene ? await brightest(page) : color('bg');
    for (const mode of isScene ? ['تیره'] : ['روشن', 'تیره']) {
      if (!isScene) await page.getByRole('button', { name: mode, exact: true }).click();
      const name = await page.evaluate(() =>
        Object.values({ ...document.documentElement.dataset })
          .slice(0, 2)
          .join(' '),
      );
      // Playwright sends the function to the page as text, so `measure` can use only its argument
      // and what the browser offers, not the constants above.
      const ratios = await page.evaluate(measure, { pairs, ground });
      ratios.forEach((ratio, i) => {
        if (ratio < LEAST) faults.push(`${name}: ${pairs[i]!.join(' on ')} ${ratio.toFixed(2)}`);
      });
    }
  }
  expect(faults).toEqual([]);
});

/** The lightest place of a scene's picture, where words are hardest to read. */
async function brightest(page: Page): Promise<string> {
  // Visibility leaves the layout as it is. It must be given back before the next theme is clicked,
  // since Playwright waits for a button to be visible.
  await page.locator('app-root').evaluate(root => (root.style.visibility = 'hidden'));
  const picture = sharp(await page.screenshot({ animations: 'disabled' }))
    .removeAlpha()
    .resize(160); // small, as a star is no ground for words
  await page.locator('app-root').evaluate(root => (root.style.visibility = ''));
  const { data } = await picture.raw().toBuffer({ resolveWithObject: true });
  let best = [0, 0, 0];
  const light = ([r = 0, g = 0, b = 0]: number[]) => 0.2126 * r + 0.7152 * g + 0.0722 * b;
  // Three bytes make a pixel only because the alpha channel was removed.
  for (let i = 0; i < data.length; i += 3) {
    const pixel = [...data.subarray(i, i + 3)];
    if (light(pixel) > light(best)) best = pixel;
  }
  return `rgb(${best.join()})`;
}

/** Runs in the page, which knows how to mix colours. */
function measure({ pairs, ground }: { pairs: string[][]; ground: string }): number[] {
  const probe = document.body.appendChild(document.createElement('i'));
  const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  const luminance = (layers: string[]) => {
    // The layers are painted over each other without clearing, so translucent ones blend. The
    // lowest, `ground`, has to be opaque, or the pixel left by the previous call would shine
    // through.
    for (const layer of layers) {
      probe.style.backgroundColor = layer;
      canvas.fillStyle = getComputedStyle(probe).backgroundColor;
      canvas.fillRect(0, 0, 1, 1);
    }
    const [r = 0, g = 0, b = 0] = Array.from(canvas.getImageData(0, 0, 1, 1).data, byte => {
      const part = byte / 255;
      return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * r + 0.7152 * g + 0.0722 * b;
  };
  const ratios = pairs.map(([words = '', ...layers]) => {
    // The words are painted as one more layer, so translucent text counts as it is seen. White on
    // #dc2626 has luminances of 1 and about 0.167, which gives 1.05 / 0.217, or about 4.83.
    const [below, above] = [luminance([ground, ...layers]), luminance([ground, ...layers, words])];
    return (Math.max(below, above) + 0.05) / (Math.min(below, above) + 0.05);
  });
  probe.remove();
  return ratios;
}
