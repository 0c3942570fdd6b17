import { storage } from '../storage';
import { legacyTokenKeys, tokenMigratedKey } from './storage-keys';

/** Old versions kept the tokens in the key-value storage. What they left is traded for a session once. */
export const legacyTokens = {
  readRefreshToken: () => storage.read('ketavo_refresh_token') || null,
  remove: () => legacyTokenKeys.forEach(key => storage.remove(key)),
  isMigrated: () => storage.read(tokenMigratedKey) === '1',
  markMigrated: () => storage.write(tokenMigratedKey, '1'),
};
