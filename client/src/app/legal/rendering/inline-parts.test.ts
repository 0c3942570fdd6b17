/*
 * Checks how `toInlineParts` resolves the two kinds of item that depend on their surroundings:
 * fills, which take their value from `legalPlaceholders`, and links, which depend on the page they
 * stand on.
 */
import { afterEach, expect, test } from 'vitest';
import { legalFill, legalLink } from '../documents/legal-document';
import { toInlineParts } from './inline-parts';
import { legalPlaceholders } from './legal-placeholders';

const { supportEmail } = legalPlaceholders;
// The placeholders are one shared object that the tests overwrite, so the original value is put
// back each time.
afterEach(() => (legalPlaceholders.supportEmail = supportEmail));

const mail = { kind: 'mail', text: 'help@site.ir', href: 'mailto:help@site.ir' };

// Brackets around a complete address are dropped and it becomes a mail link. Other words, or an
// address with a space in it, stay as text, brackets included.
test.each([
  ['help@site.ir', mail],
  ['[help@site.ir]', mail],
  ['[نشانی ایمیل]', { kind: 'text', text: '[نشانی ایمیل]' }],
  ['[help @site.ir]', { kind: 'text', text: '[help @site.ir]' }],
])('fills in %s', (value, part) => {
  legalPlaceholders.supportEmail = value;
  expect(toInlineParts([legalFill('supportEmail')], null)).toEqual([part]);
});

// A link to its own page becomes plain text, and a bare "#" changes nothing about that. With a
// clause named it remains a link, as it still leads somewhere.
test.each([
  ['/privacy', '/terms', { kind: 'page', path: '/privacy', fragment: null }],
  ['/privacy', null, { kind: 'page', path: '/privacy', fragment: null }],
  ['/privacy', '/privacy', { kind: 'text' }],
  ['/privacy#', '/privacy', { kind: 'text' }],
  ['/privacy#voice', '/privacy', { kind: 'page', path: '/privacy', fragment: 'voice' }],
  ['https://site.ir/#a', null, { kind: 'external', href: 'https://site.ir/#a' }],
])('a link to %s in %s', (to, ownPath, part) => {
  expect(toInlineParts([legalLink('حریم خصوصی', to)], ownPath)).toEqual([{ text: 'حریم خصوصی', ...part }]);
});
