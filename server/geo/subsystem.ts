/*
 * Offers the city search at GET /geo/cities; CityQuery describes the query that gives
 * suggestCities its text and limit.
 */
import { CityQuery, type GeoEndpoints } from '#contract/geo';
import { endpoints } from '../core/endpoints';
import type { Subsystem } from '../subsystem';
import { suggestCities } from './cities';

export const geo: Subsystem = {
  name: 'geo',
  routes(api) {
    const serve = endpoints<GeoEndpoints>(api);
    serve('GET /geo/cities', { query: CityQuery }, ({ query }) => suggestCities(query.q, query.limit));
  },
};
