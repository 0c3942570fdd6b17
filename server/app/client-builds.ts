import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
} from 'node:fs';
import { join } from 'node:path';
import { addressesIn } from '../core/client-files';
import { readBuild } from './build';

/** How long a page may stay open after its build was replaced, in milliseconds. */
const KEPT_FOR = 28 * 86_400_000;

/**
 * Each build of the client is served from a copy in the data folder. So a new one can be built beside a running
 * server, and pages that are open meanwhile go on finding their files, whichever server they ask.
 */
export class ClientBuilds {
  private readonly folder: string;
  /** By their folders. A build never changes, and anybody may ask for files that none has. */
  private readonly files = new Map<string, Set<string>>();

  constructor(dataFolder: string) {
    this.folder = join(dataFolder, 'builds');
    mkdirSync(this.folder, { recursive: true });
  }

  /** Gives the folder to serve it from. */
  add(built: string): string {
    const { buildId } = readBuild(built);
    if (!buildId) return built; // a build for tests, which never changes
    const kept = join(this.folder, buildId);
    if (!existsSync(kept)) this.copy(built, kept);
    const now = new Date();
    utimesSync(kept, now, now);
    this.dropOld();
    return kept;
  }

  /** The folder of a build that has this file. */
  findWith(path: string): string | undefined {
    return this.list().find(folder => this.filesIn(folder).has(path));
  }

  private filesIn(folder: string): Set<string> {
    const files = this.files.get(folder) ?? new Set(addressesIn(folder));
    this.files.set(folder, files);
    return files;
  }

  private copy(built: string, kept: string) {
    const copy = mkdtempSync(`${kept}-`);
    cpSync(built, copy, { recursive: true });
    try {
      renameSync(copy, kept);
    } catch (error) {
      rmSync(copy, { recursive: true });
      if (!existsSync(kept)) throw error; // or else another server was faster
    }
  }

  /** Of those that were started too long ago the newest stays: it may have run until the next one took its place. */
  private dropOld() {
    const startedAt = (folder: string) => statSync(folder, { throwIfNoEntry: false })?.mtimeMs ?? 0;
    const old = this.list().filter(folder => startedAt(folder) < Date.now() - KEPT_FOR);
    old.sort((one, other) => startedAt(other) - startedAt(one));
    for (const folder of old.slice(1)) rmSync(folder, { recursive: true, force: true });
  }

  private list = () => readdirSync(this.folder).map(name => join(this.folder, name));
}
