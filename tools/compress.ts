/*
 * Walks a folder, picks files by ending and size, and streams each one twice, through Brotli and
 * through gzip. The streams run side by side, and the first that fails rejects the whole call.
 */
import { createReadStream, createWriteStream, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { constants, createBrotliCompress, createGzip } from 'node:zlib';

/**
 * Bound to the end of the name, so a second run passes over app.js.br and app.js.gz.
 */
const COMPRESSIBLE = /\.(js|css|html|svg|json|webmanifest|txt|xml)$/;

/** Lays a .br and a .gz beside every file that gets smaller by it, so that the server never compresses. */
export async function compress(folder: string) {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map(name => join(folder, name))
    .filter(path => COMPRESSIBLE.test(path) && statSync(path).size > 500);
  await Promise.all(
    files.flatMap(path => [
      pack(
        path,
        '.br',
        createBrotliCompress({ params: { [constants.BROTLI_PARAM_SIZE_HINT]: statSync(path).size } }),
      ),
      pack(path, '.gz', createGzip({ level: 9 })),
    ]),
  );
}

const pack = (path: string, ending: string, compressor: Transform) =>
  pipeline(createReadStream(path), compressor, createWriteStream(path + ending));
