/*
 * Lists addresses that must give way to the fallback, and those that come back unchanged.
 */
import { expect, test } from 'vitest';
import { safeReturnUrl } from './safe-return-url';

test.each([
  '',
  null,
  'home',
  '//evil.example',
  '/\\evil.example',
  'https://evil.example',
  '/auth',
  '/auth?x=1',
  '/auth/login#top',
])('does not return to %s', address => {
  expect(safeReturnUrl(address)).toBe('/home');
});

// Only /auth itself and what lies under it are refused, so /authors/3 passes.
test.each(['/rooms?join=AB12', '/authors/3', '/home#top'])('returns to %s', address => {
  expect(safeReturnUrl(address)).toBe(address);
});
