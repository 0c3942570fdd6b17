import { join } from 'node:path';

export const MUSIC_FOLDER = join(import.meta.dirname, '../../dist/music');

/** Part of the addresses, which browsers keep for a year. Count it up when a track changes. */
const EDITION = 1;
export const fileOf = (id: string) => `${id}-${EDITION}.flac`;
