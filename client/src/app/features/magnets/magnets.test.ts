/*
 * Checks the two plain functions behind an announcement's look: what is left of its markup, and
 * which gradient its key gives.
 */
import { expect, test } from 'vitest';
import { cleanMagnetHtml } from './clean-magnet-html';
import { magnetGradient } from './magnet-gradient';

test.each([
  [null, ''],
  ['<img src=x onerror="globalThis.hit = 1">', ''],
  ['<p class="a" style="color: red; text-align: center">سلام</p>', '<p style="text-align: center">سلام</p>'],
  ['<a href="javascript:alert(1)">پیوند <b onclick="x()">مهم</b></a>', 'پیوند <b>مهم</b>'],
  ['<script>globalThis.hit = 1</script>', 'globalThis.hit = 1'],
  ['<svg><style><img src=x onerror=alert(1)></style></svg>', ''],
  ['<template><img src=x onerror=alert(1)></template>متن', 'متن'],
])('cleans %s', (markup, expected) => {
  const cleaned = cleanMagnetHtml(markup);
  expect(cleaned).toBe(expected);
  // What is already clean must come through unchanged, so cleaning twice does no harm.
  expect(cleanMagnetHtml(cleaned)).toBe(cleaned);
  // The handler and the script in the samples would set this global if the cleaning ran them.
  expect('hit' in globalThis).toBe(false);
});

test('knows its colours, and no others', () => {
  expect(magnetGradient('ocean')).toContain('#0EA5E9');
  for (const key of [null, '', 'constructor']) expect(magnetGradient(key)).toBe(magnetGradient('dawn'));
});
