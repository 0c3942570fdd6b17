/*
 * Checks the particle field without a canvas, by stepping it through simulated time and looking at
 * its particles, shower and cloud. A fixed random number makes the length of dry spells and the
 * kind of each particle predictable. The last table checks the particle counts for different
 * devices.
 */
import { expect, it } from 'vitest';
import type { SeasonName } from '#contract/season';
import { deviceTier, particleCount } from './particle-count';
import { SeasonParticleField } from './season-particle-field';

/** Always the same number, so that all that is random is known. */
function field(season: SeasonName, { count = 1, dark = false, random = 0.5 } = {}) {
  const colors = ['#fff'];
  return new SeasonParticleField({
    season,
    dark,
    colors,
    count,
    width: 360,
    height: 100,
    rng: () => random,
  });
}

function run(field: SeasonParticleField, seconds: number) {
  // Steps of 0.05 s are the longest the field accepts; with longer ones less time would pass than
  // asked for.
  for (let i = Math.round(seconds * 20); i > 0; i--) field.step(0.05);
}

it('rains in autumn for 12 seconds, under clouds that come and go within two', () => {
  const autumn = field('autumn', { count: 3 });
  // 20 + 15 * 0.5 makes 27.5 seconds, so at 27 it is still dry.
  run(autumn, 27); // of 20 to 35 seconds, the number in the middle
  expect([autumn.cloud, autumn.particles.length]).toEqual([0, 3]);
  run(autumn, 3);
  expect(autumn.cloud).toBe(1);
  run(autumn, 9);
  expect(autumn.shower).toBeGreaterThan(0);
  // The shower ends at 39.5 and the clouds are gone at 41.5, so at 42 only the leaves are left.
  run(autumn, 3);
  expect([autumn.shower, autumn.cloud, autumn.particles.length]).toEqual([0, 0, 3]);
  // The next dry spell counts from the end of the shower: 39.5 + 27.5 is 67, and this stops at 66.
  run(autumn, 24);
  expect(autumn.shower).toBe(0);
  run(autumn, 3);
  expect(autumn.shower).toBeGreaterThan(0);
});

it('adds drops to the leaves, and takes them away at the ground', () => {
  // Here the shower lasts from 21.5 to 33.5 seconds, so the first look falls within it and the
  // second after it.
  const autumn = field('autumn', { count: 3, random: 0.1 });
  run(autumn, 22);
  const drops = autumn.particles.filter(({ kind }) => kind === 'drop');
  expect(drops.length).toBeGreaterThan(0);
  expect(drops.every(({ y }) => y <= 112)).toBe(true);
  run(autumn, 13);
  expect(autumn.particles.map(({ kind }) => kind)).toEqual(['leaf', 'leaf', 'leaf']);
});

it.each([
  ['winter', false, 0.5, 'snow', -8],
  ['spring', false, 0.5, 'petal', -8],
  ['summer', false, 0.5, 'bubble', 106],
  ['summer', true, 0.5, 'firefly', 50],
  ['summer', true, 0.4, 'glint', 40],
] as const)('in %s, dark %s, lets a new one in where it belongs', (season, dark, random, kind, y) => {
  const some = field(season, { dark, random });
  // Far beyond the left edge, so the next step replaces it. A step of 0 seconds moves nothing, and
  // the new one is seen exactly where it came in.
  some.particles[0]!.x = -100;
  some.step(0);
  expect(some.particles[0]).toMatchObject({ kind, y });
});

it('does not jump after a pause', () => {
  // With the same random numbers both fields start alike, so this one shows where the flake began.
  // It falls at 12 px a second, and the pause counts as 0.05 s, so it moves 0.6 px.
  const [flake] = field('winter').particles;
  const winter = field('winter');
  winter.step(60);
  expect(winter.particles[0]!.y - flake!.y).toBeLessThan(2);
});

it.each([
  ['banner', 360, {}, 14],
  ['banner', 900, { hardwareConcurrency: 8, deviceMemory: 8 }, 52],
  ['banner', 0, { hardwareConcurrency: 8, deviceMemory: 8 }, 21],
  ['header', 360, { hardwareConcurrency: 8, deviceMemory: 1 }, 2],
] as const)('%s of %d px on %o has %d', (placement, width, device, count) => {
  expect(particleCount(placement, width, deviceTier(device))).toBe(count);
});
