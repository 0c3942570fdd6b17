/*
 * Flattens the provinces into one list of cities as the module loads, and answers from that list:
 * by id through a map, or by typed text through a ranking. Names and typed text go through the
 * same comparableName, so both sides of each comparison have the same form.
 */
import type { CitySuggestion } from '#contract/geo';
import { comparableName } from '#contract/rules/persian-text';
import { provinces } from './provinces';

const cities = provinces.flatMap(([provinceName, names], province) =>
  names.split('، ').map((name, place) => {
    // Ids are positions counted from 1: the third name of the second province is 2-3. Inserting or
    // moving a name in the list changes which city a kept id means.
    const provinceId = String(province + 1);
    const city: CitySuggestion = {
      id: `${provinceId}-${place + 1}`,
      name,
      provinceId,
      provinceName,
    };
    return {
      city,
      place,
      words: name.split(' ').map(comparableName),
      text: comparableName(name),
      province: comparableName(provinceName),
    };
  }),
);
const byId = new Map(cities.map(({ city }) => [city.id, city]));

export const findCity = (id: string | null): CitySuggestion | undefined => byId.get(id ?? '');

/** Those that begin with the text, then those with a word that does, then the cities of such a province. */
export function suggestCities(typed: string, limit: number): CitySuggestion[] {
  const sought = comparableName(typed);
  const rank = ({ text, words, province }: (typeof cities)[number]) => {
    if (text.startsWith(sought)) return 0;
    if (words.some(word => word.startsWith(sought))) return 1;
    if (province.startsWith(sought)) return 2;
    return text.includes(sought) ? 3 : 4;
  };
  // Equal ranks go by place within the province, so first-listed cities come before second-listed
  // ones, whatever their province.
  return cities
    .map(entry => ({ ...entry, rank: rank(entry) }))
    .filter(entry => entry.rank < 4)
    .sort((a, b) => a.rank - b.rank || a.place - b.place)
    .slice(0, limit)
    .map(({ city }) => city);
}
