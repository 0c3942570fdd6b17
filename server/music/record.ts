// Records the tracks that are not there yet. It takes a while, so the build does it once for all servers.
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileOf, MUSIC_FOLDER } from './music-files';
import { recordTrack, tracks } from './tracks';

mkdirSync(MUSIC_FOLDER, { recursive: true });
for (const { id } of tracks) {
  const path = join(MUSIC_FOLDER, fileOf(id));
  if (existsSync(path)) continue;
  const unfinished = `${path}.${process.pid}`; // another build may be at the same track
  writeFileSync(unfinished, recordTrack(id));
  renameSync(unfinished, path);
}
