/*
 * Reads and writes the favourites, the last track and the volume through the shared storage.
 * Favourites and volume are checked on reading, while the last track's id is handed over as it was
 * stored.
 */
import {
  focusTrackFavouritesKey,
  focusTrackLastKey,
  focusTrackVolumeKey,
} from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';

const DEFAULT_VOLUME = 0.5;

/** What this device remembers of the music. */
export const focusMusicMemory = {
  readFavourites(): ReadonlySet<string> {
    const ids = storage.readJson(focusTrackFavouritesKey);
    return new Set(Array.isArray(ids) ? ids.filter(id => typeof id === 'string') : []);
  },
  writeFavourites(ids: ReadonlySet<string>) {
    storage.write(focusTrackFavouritesKey, JSON.stringify([...ids]));
  },

  readLastTrack: () => storage.read(focusTrackLastKey),
  writeLastTrack: (id: string) => storage.write(focusTrackLastKey, id),

  readVolume(): number {
    const volume = toNumber(storage.read(focusTrackVolumeKey) ?? '');
    // NaN fails both comparisons, so a missing, blank or non-numeric entry gives 0.5, as does '2',
    // while '0' stays 0.
    return volume >= 0 && volume <= 1 ? volume : DEFAULT_VOLUME;
  },
  writeVolume: (volume: number) => storage.write(focusTrackVolumeKey, String(volume)),
};

/** NaN also for a blank text. */
export function toNumber(value: number | string): number {
  return typeof value === 'string' && !value.trim() ? NaN : Number(value);
}
