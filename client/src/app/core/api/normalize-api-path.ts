import { withoutIds } from '../tracking/normalize-route-path';

/** An API address without version and ids: …/api/v1/rooms/42/members is rooms/:id/members */
export function normalizeApiPath(url: string | null | undefined): string {
  if (!url) return 'unknown';
  try {
    const { pathname } = new URL(url, location.origin);
    return withoutIds(pathname.replace(/^\/api\/v\d+\//, '')) || 'unknown';
  } catch {
    return 'unknown';
  }
}
