import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { extname, join, relative, sep } from 'node:path';

/** What a browser gets at an address. */
export interface ClientFile {
  type: string;
  tag: string;
  /** By the name of their encoding. */
  bodies: { identity: Buffer; br?: Buffer; gzip?: Buffer };
}

const PACKED = /\.(br|gz)$/;
const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

export const typeOf = (path: string) => types[extname(path)] ?? 'application/octet-stream';
export const tagOf = (content: Buffer) =>
  `"${createHash('sha256').update(content).digest('base64url').slice(0, 22)}"`;

/** The build has laid a compressed copy beside each file that gains by it. */
export function readClientFile(path: string): ClientFile {
  const identity = readFileSync(path);
  const packed = (ending: string) => (existsSync(path + ending) ? readFileSync(path + ending) : undefined);
  const [br, gzip] = [packed('.br'), packed('.gz')];
  return {
    type: typeOf(path),
    tag: tagOf(identity),
    bodies: { identity, ...(br && { br }), ...(gzip && { gzip }) },
  };
}

/** All of a build, by their addresses. Some megabytes: from the disk a server would send a tenth as many a second. */
export function readClientFiles(folder: string): Map<string, ClientFile> {
  const addresses = addressesIn(folder).filter(address => !PACKED.test(address));
  return new Map(addresses.map(address => [address, readClientFile(join(folder, address))]));
}

export function addressesIn(folder: string): string[] {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter(entry => entry.isFile());
  const names = files.map(({ parentPath, name }) => relative(folder, join(parentPath, name)));
  return names.map(name => `/${name.replaceAll(sep, '/')}`);
}
