/*
 * Serves the current theme, the badge pictures it links to, and previews of a single season.
 * Clients must ask again for the theme each time and compare versions, while a badge may be cached
 * for a year because its address contains a hash of its content.
 */
import * as z from 'zod';
import type { Api } from '../core/api';
import { notFound } from '../core/refusal';
import type { Context } from '../subsystem';
import { badges } from './badges';
import { describeTheme, findTheme } from './seasons';

const open = { open: true, duringMaintenance: true };
const params = z.object({ season: z.enum(['spring', 'summer', 'autumn', 'winter']) });
const picture = z.object({ file: z.string().max(100) });

export function seasonRoutes(api: Api, { sql, now }: Context) {
  api.get('/app/theme', { config: open }, async (request, reply) => {
    const theme = await findTheme(sql, now());
    const tag = `"${theme.version}"`;
    reply.header('etag', tag).header('cache-control', 'no-cache');
    // The version is a hash over the rest of the answer, `nextChangeAtUtc` included, so an equal
    // tag means the client already holds this very theme.
    if (request.headers['if-none-match'] !== tag) return theme;
    return reply.code(304).send();
  });

  api.get(
    '/app/theme/badges/:file',
    { config: open, schema: { params: picture } },
    async (request, reply) => {
      // The requested name is only compared with those of the badges in memory; it never becomes a
      // path.
      const badge = [...badges.values()].find(({ asset }) => asset.fileName === request.params.file);
      if (!badge) throw notFound();
      reply.headers({
        'content-type': badge.asset.contentType,
        'cache-control': 'public, max-age=31536000, immutable',
        'access-control-allow-origin': '*',
        'cross-origin-resource-policy': 'cross-origin',
        'content-security-policy': "default-src 'none'",
        'x-content-type-options': 'nosniff',
      });
      return badge.content;
    },
  );

  // For looking at a season out of season.
  api.get('/app/themes/:season', { config: open, schema: { params } }, async ({ params }) =>
    describeTheme(params.season, 'preview', null),
  );
}
