import { join } from 'node:path';
import { generateVAPIDKeys } from 'web-push';
import { keptFile } from '../../core/kept-file';

/** By these a browser's push service knows this server. Browsers that subscribed under others hear nothing. */
export interface PushKeys {
  publicKey: string;
  privateKey: string;
}

export const newPushKeys = (): PushKeys => generateVAPIDKeys();

/** Made at the first start. */
export const keptPushKeys = (folder: string) =>
  JSON.parse(keptFile(join(folder, 'push-keys.json'), () => JSON.stringify(newPushKeys()))) as PushKeys;
