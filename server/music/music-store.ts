import { execFile } from 'node:child_process';
import { existsSync, mkdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { promisify } from 'node:util';
import { logError } from '../core/log';
import { tracks } from './tracks';

const run = promisify(execFile);

/** Part of the addresses, which browsers keep for a year. Count it up when a track changes. */
const EDITION = 1;
const fileOf = (id: string) => `${id}-${EDITION}.flac`;

/** The music for studying. The server plays it to a file itself when somebody first asks for it. */
export class MusicStore {
  readonly folder: string;
  private readonly recordings = new Map<string, Promise<void>>();
  private last: Promise<unknown> = Promise.resolve();
  private readonly closing = new AbortController();

  constructor(dataFolder: string) {
    this.folder = resolve(dataFolder, 'music');
    mkdirSync(this.folder, { recursive: true });
  }

  /** All tracks with their files, which are there soon. */
  list() {
    return tracks.map(({ id, title }) => {
      const file = fileOf(id);
      this.ready(file).catch(error => logError('A track was not recorded.', error, { id }));
      return { id, title, file };
    });
  }

  /** Waits for a file, if it is one of ours. They are recorded one at a time, to leave room for other work. */
  ready(file: string): Promise<void> {
    const track = tracks.find(({ id }) => fileOf(id) === file);
    const path = resolve(this.folder, file);
    if (!track || existsSync(path)) return Promise.resolve();
    const known = this.recordings.get(file);
    if (known) return known;
    const recording = this.last.then(() => this.record(track.id, path));
    this.last = recording.catch(() => undefined);
    this.recordings.set(file, recording);
    const forget = () => this.recordings.delete(file);
    recording.then(forget, forget);
    return recording;
  }

  close() {
    this.closing.abort();
  }

  private async record(id: string, path: string) {
    const { signal } = this.closing;
    if (signal.aborted) return;
    await run(process.execPath, ['--import', 'tsx', 'record.ts', id, path], {
      cwd: import.meta.dirname,
      signal,
    }).catch((error: unknown) => {
      if (!signal.aborted) throw error;
    });
  }
}
