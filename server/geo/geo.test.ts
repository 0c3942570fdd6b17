/*
 * Tries the city search directly on the real list of provinces, then saves profiles through a
 * started server to see which city and province come back.
 */
import { expect, test } from 'vitest';
import type { UserRecord } from '#contract/identity';
import { startServer } from '../test/server';
import { provinces } from './provinces';
import { suggestCities } from './cities';

test('cities are found however they are typed, the likeliest first', () => {
  const find = (typed: string) => suggestCities(typed, 3).map(({ name }) => name);
  // The last two don't contain the text themselves: they follow because their province begins with
  // it.
  expect(find('تهر')).toEqual(['تهران', 'اسلام‌شهر', 'شهریار']);
  // Typed with a space and a plain alef, where the listed name has a zero-width non-joiner and an
  // alef with madda.
  expect(find('خرم اباد')[0]).toBe('خرم‌آباد');
  expect(find('كرج')).toEqual(['کرج']);
  // Found by its second word, which is why names are split into words.
  expect(find('ماهشهر')).toEqual(['بندر ماهشهر']);
  expect(find('xyz')).toEqual([]);
  expect(provinces).toHaveLength(31);
});

test('a profile keeps a city of the list with its province, and no other', async () => {
  const { signUp } = await startServer();
  const sara = await signUp();
  const { data: me } = await sara.get<UserRecord>('/identity/me');
  const [tabriz] = suggestCities('تبریز', 1);
  const save = async (cityId: string) => {
    // The province sent stays the same in both saves, so the one in the answer has to come from
    // the city.
    const { data } = await sara.put<UserRecord>('/identity/profile', { ...me, cityId, provinceId: '9' });
    return [data!.cityId, data!.provinceId];
  };
  expect(await save(tabriz!.id)).toEqual([tabriz!.id, tabriz!.provinceId]);
  expect(await save('1-999')).toEqual([null, null]);
});
