/*
 * Checks the rules of the profile form, the milestone form, social links and the text that goes
 * with a shared profile, largely as tables of input and expected result. The tests of the forms
 * start from a fixed day and from a form that already has both names, so a row of the validation
 * table holds only what it changes.
 */
import { expect, test } from 'vitest';
import { milestoneCategoryOf } from '#contract/rules/milestone-category';
import { isInvalidProfileLink, normaliseSocialLink, type SocialNetwork } from '#contract/rules/social-link';
import { newMilestoneForm, toMilestoneRequest, validateMilestoneForm } from './milestone-form';
import { toProfileForm, toProfileUpdate, validateProfileForm } from './profile-form';
import { profileShareText, publicProfileUrl } from './profile-rules';

/**
 * Months count from zero, so this is 10 November 2026, half past midnight local time. In a zone
 * ahead of UTC it is still 9 November there, so a day key taken from UTC would fail the tests
 * below.
 */
const today = new Date(2026, 10, 10, 0, 30);
const named = { ...toProfileForm(null), firstName: 'سارا', lastName: 'کریمی' };

test('fills the form from any record', () => {
  expect(toProfileForm(null)).toMatchObject({ bio: '', birthDate: '', cityId: null, showBadges: true });
  expect(toProfileForm({ bio: null, birthDate: '2008-03-01T00:00:00Z', isPublic: false })).toMatchObject({
    bio: '',
    birthDate: '2008-03-01',
    isPublic: false,
  });
});

test.each([
  [{}, []],
  [{ firstName: ' ', username: 'ab' }, ['firstName', 'username']],
  [{ username: '@sara_۱۲' }, []],
  [{ websiteUrl: 'localhost', birthDate: '2026-11-11' }, ['websiteUrl', 'birthDate']],
  [{ birthDate: '2026-11-10' }, []],
])('finds what is wrong in %j', (fields, wrong) => {
  expect(Object.keys(validateProfileForm({ ...named, ...fields }, today))).toEqual(wrong);
});

test('sends what was typed, trimmed and folded, and nothing for empty fields', () => {
  // Only the digit is folded; the Persian letters and the leading @ are sent as typed.
  expect(toProfileUpdate({ ...named, telegramUrl: ' @سارا_۱ ', bio: ' ', birthDate: '' })).toMatchObject({
    telegramUrl: '@سارا_1',
    bio: null,
    birthDate: null,
  });
});

// Null in the third column means that the text must be refused; otherwise it is the whole link
// expected. A scheme or host that was typed keeps its capitals.
test.each<[SocialNetwork, string, string | null]>([
  ['instagram', '@@sara', 'https://instagram.com/sara'],
  ['instagram', 'WWW.Instagram.com/sara', 'https://WWW.Instagram.com/sara'],
  ['telegram', 't.me/sara', 'https://t.me/sara'],
  ['youtube', 'https://example.org/@sara', 'https://example.org/@sara'],
  ['website', 'sara.ir', 'https://sara.ir'],
  ['website', 'javascript:alert(1)', null],
  ['website', 'HTTP://sara.ir', 'HTTP://sara.ir'],
  ['telegram', 'mailto:sara@example.org', null],
  ['telegram', 'sara karimi', null],
  ['youtube', '@', null],
])('takes for %s the text %s', (network, typed, link) => {
  expect(isInvalidProfileLink(network, typed)).toBe(link === null);
  if (link) expect(normaliseSocialLink(network, typed)).toBe(link);
});

test('a milestone needs a title and a day, and gets a whole link', () => {
  const form = newMilestoneForm(today);
  expect(Object.keys(validateMilestoneForm({ ...form, occurredOn: '', linkUrl: 'a b' }))).toEqual([
    'title',
    'occurredOn',
    'linkUrl',
  ]);
  expect(toMilestoneRequest({ ...form, title: ' قبولی ', linkUrl: 'sara.ir/۱' })).toMatchObject({
    title: 'قبولی',
    description: null,
    occurredOn: '2026-11-10',
    linkUrl: 'https://sara.ir/1',
  });
  expect(milestoneCategoryOf(9).label).toBe('سایر');
});

test('a profile is shared by its handle alone', () => {
  expect(publicProfileUrl({ username: 'sara' }, 'https://example.org//')).toBe('https://example.org/u/sara');
  expect(publicProfileUrl({ handle: 'sara karimi' }, 'https://example.org')).toBeNull();
  // An empty handle isn't nullish, so `??` doesn't go on to the username, and no address is made.
  expect(publicProfileUrl({ handle: '', username: 'sara' }, 'https://example.org')).toBeNull();
  // 59 letters and an emoji are 60 characters but 61 UTF-16 units, so a cut by `length` would
  // split the emoji. The letter added below is the 61st character and is dropped.
  const long = 'ا'.repeat(59) + '🌱';
  expect(profileShareText(`${long}ا`, false)).toBe(`پروفایل ${long} در کتاوو`);
  expect(profileShareText(' ')).toBe('پروفایل من در کتاوو؛ بیا با هم درس بخوانیم');
});
