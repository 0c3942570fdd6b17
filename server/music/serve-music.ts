import type { StudyEndpoints } from '#contract/study';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { serveLastingFiles } from '../core/lasting-files';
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

  await serveLastingFiles(api, ADDRESS, MUSIC_FOLDER);
}
