import { join } from 'node:path';
import { socketFolderOf } from '../core/local-postgres';

/** Of the database that a server runs in its data folder. */
export const databaseAddressIn = (dataFolder: string) =>
  `postgres://postgres@${encodeURIComponent(socketFolderOf(join(dataFolder, 'postgres')))}/postgres`;
