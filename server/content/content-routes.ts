/*
 * Serves the magnets that are shown now and takes the mark that one was seen. Both handlers use
 * the user id of the request, never one from its input, so students mark only for themselves.
 */
import * as z from 'zod';
import { type ContentEndpoints, MagnetAddress } from '#contract/content';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { Context } from '../subsystem';
import { listMagnets, markMagnetSeen } from './magnets';

export function contentRoutes(api: Api, { sql, now }: Context) {
  const serve = endpoints<ContentEndpoints>(api);
  serve('GET /content/magnets', {}, ({ userId }) => listMagnets(sql, userId, now()));
  serve(
    'POST /content/magnets/:id/seen',
    { params: MagnetAddress, body: z.object({}) },
    ({ userId, params }) => markMagnetSeen(sql, { userId, id: params.id }),
  );
}
