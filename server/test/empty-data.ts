// Makes the data folder EMPTY_DATA, with a database that has seen no student yet.
import { join, resolve } from 'node:path';
import { openDatabase } from '../core/database';
import { prepareDatabase } from './prepare-database';

const folder = resolve(process.env['EMPTY_DATA']!);
const { sql, close } = await openDatabase(undefined, join(folder, 'postgres'));
await prepareDatabase(sql, folder);
await close();
