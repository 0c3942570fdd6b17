import { randomUUID } from 'node:crypto';
import { existsSync, linkSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/** What the file holds, which only its owner can read. It is made at the first start, once for all processes. */
export function keptFile(path: string, make: () => string): string {
  if (!existsSync(path)) {
    mkdirSync(dirname(path), { recursive: true });
    const complete = `${path}.${randomUUID()}`;
    writeFileSync(complete, make(), { mode: 0o600 });
    try {
      linkSync(complete, path); // unlike a change of name, this never takes the place of another one
      rmSync(complete);
    } catch {
      if (existsSync(path)) rmSync(complete);
      else renameSync(complete, path); // some disks know no links
    }
  }
  return readFileSync(path, 'utf8');
}
