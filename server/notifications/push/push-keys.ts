import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { generateVAPIDKeys } from 'web-push';

/** By these a browser's push service knows this server. Browsers that subscribed under others hear nothing. */
export interface PushKeys {
  publicKey: string;
  privateKey: string;
}

export const newPushKeys = (): PushKeys => generateVAPIDKeys();

/** Made at the first start. */
export function keptPushKeys(folder: string): PushKeys {
  const path = join(folder, 'push-keys.json');
  if (!existsSync(path)) {
    mkdirSync(folder, { recursive: true });
    writeFileSync(path + '.new', JSON.stringify(newPushKeys()), { mode: 0o600 });
    renameSync(path + '.new', path); // takes its name only when it is complete
  }
  return JSON.parse(readFileSync(path, 'utf8')) as PushKeys;
}
