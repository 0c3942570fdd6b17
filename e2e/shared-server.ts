// Starts the server that most tests share. Before, it leaves what all servers of a run begin with, as either takes
// seconds to make: the server in one file, and a data folder with an empty database.
import { mkdirSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { rolldown } from 'rolldown';
import { copyEmptyData, emptyData, serverFolder } from './server-files';

const build = await rolldown({
  input: { main: './server/main.ts', 'empty-data': './server/test/empty-data.ts' },
  platform: 'node',
  external: /^[a-z@]/, // packages
  plugins: [
    {
      name: 'places',
      // What lies beside the code is still looked for there.
      transform: (code, id) =>
        code
          .replaceAll('import.meta.dirname', JSON.stringify(dirname(id)))
          .replaceAll('import.meta.filename', JSON.stringify(id))
          .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(id))),
    },
  ],
});
await build.write({ dir: serverFolder });
await build.close();

const load = (name: string) => import(resolve(serverFolder, `${name}.js`));
mkdirSync(emptyData, { recursive: true });
process.env['EMPTY_DATA'] = emptyData;
await load('empty-data');
copyEmptyData(process.env['DATA_FOLDER']!);
await load('main');
