import files from '@fastify/static';
import { mkdirSync } from 'node:fs';
import type { StudyEndpoints } from '#contract/study';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { fileOf, MUSIC_FOLDER } from './music-files';
import { tracks } from './tracks';

const ADDRESS = '/music/';

/** Lists the tracks to signed-in users, and serves their files to players, which can send no token. */
export async function serveMusic(api: Api) {
  await api.register(
    async scope =>
      endpoints<StudyEndpoints>(scope)('GET /study/focus-tracks', {}, ({ protocol, host }) =>
        tracks.map(({ id, title }) => {
          return { id, title, streamUrl: `${protocol}://${host}${ADDRESS}${fileOf(id)}` };
        }),
      ),
    { prefix: '/api/v1' },
  );

  mkdirSync(MUSIC_FOLDER, { recursive: true }); // nothing may have been built yet
  await api.register(files, {
    root: MUSIC_FOLDER,
    prefix: ADDRESS,
    decorateReply: false,
    index: false,
    cacheControl: false,
    setHeaders: reply => {
      void reply.headers({
        'cache-control': 'public, max-age=31536000, immutable',
        'cross-origin-resource-policy': 'cross-origin',
      });
    },
  });
}
