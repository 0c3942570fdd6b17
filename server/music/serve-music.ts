import files from '@fastify/static';
import { basename } from 'node:path';
import type { StudyEndpoints } from '#contract/study';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { MusicStore } from './music-store';

const ADDRESS = '/music/';

/** Lists the tracks to signed-in users, and serves their files to players, which can send no token. */
export async function serveMusic(api: Api, dataFolder: string) {
  const store = new MusicStore(dataFolder);
  api.addHook('preClose', async () => store.close());

  await api.register(
    async scope =>
      endpoints<StudyEndpoints>(scope)('GET /study/focus-tracks', {}, ({ protocol, host }) =>
        store.list().map(({ id, title, file }) => {
          return { id, title, streamUrl: `${protocol}://${host}${ADDRESS}${file}` };
        }),
      ),
    { prefix: '/api/v1' },
  );

  await api.register(async scope => {
    scope.addHook('onRequest', ({ url }) => store.ready(basename(url)));
    await scope.register(files, {
      root: store.folder,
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
  });
}
