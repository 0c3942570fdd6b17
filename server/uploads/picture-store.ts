import { randomBytes } from 'node:crypto';
import { mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { logError } from '../core/log';
import { encodePicture, type Frame, type Upload } from './encode-picture';

const ADDRESS = '/uploads/';
const NAME = /^[\w-]{22}\.webp$/;

/** The pictures that people upload, as files in the data folder, each at an address that nobody can guess. */
export class PictureStore {
  readonly folder: string;

  constructor(dataFolder: string) {
    this.folder = join(dataFolder, 'uploads');
  }

  /** Keeps the picture, cut to the frame. Returns its address. */
  async add(upload: Upload, frame: Frame): Promise<string> {
    const picture = await encodePicture(upload, frame);
    const name = `${randomBytes(16).toString('base64url')}.webp`;
    const path = join(this.folder, name);
    await mkdir(this.folder, { recursive: true });
    try {
      await writeFile(`${path}.new`, picture); // a crash leaves no half picture under the name
      await rename(`${path}.new`, path);
    } catch (error) {
      await rm(`${path}.new`, { force: true }); // a full disk would never have room again
      throw error;
    }
    return ADDRESS + name;
  }

  /** Any address may be given; only one of ours has a file. */
  async remove(address: string | null) {
    const name = address?.startsWith(ADDRESS) ? address.slice(ADDRESS.length) : '';
    if (!NAME.test(name)) return;
    await rm(join(this.folder, name), { force: true }).catch(error =>
      logError('A picture was not removed.', error),
    );
  }
}
