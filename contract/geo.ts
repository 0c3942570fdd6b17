import * as z from 'zod';

export const CityQuery = z.object({
  q: z.string().max(100).default(''),
  limit: z.coerce.number().int().min(1).max(50).default(8),
});

export interface CitySuggestion {
  id: string;
  name: string;
  provinceId: string;
  provinceName: string;
}

export interface GeoEndpoints {
  /** The cities that best fit what has been typed come first. */
  'GET /geo/cities': { query: { q: string; limit?: number }; reply: CitySuggestion[] };
}
