import * as z from 'zod';
import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import { dress, findTheme } from './seasons';

const open = { open: true, duringMaintenance: true };
const params = z.object({ season: z.enum(['spring', 'summer', 'autumn', 'winter']) });

export function seasonRoutes(api: Api, { sql, now }: Context) {
  api.get('/app/theme', { config: open }, async (request, reply) => {
    const theme = await findTheme(sql, now());
    const tag = `"${theme.version}"`;
    reply.header('etag', tag).header('cache-control', 'no-cache');
    if (request.headers['if-none-match'] !== tag) return theme;
    return reply.code(304).send();
  });

  // For looking at a season out of season.
  api.get('/app/themes/:season', { config: open, schema: { params } }, async ({ params }) =>
    dress(params.season, 'preview', null),
  );
}
