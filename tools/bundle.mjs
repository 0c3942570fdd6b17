import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { basename, isAbsolute, resolve } from 'node:path';
import { fetchFirst } from './fetch-first.mjs';

// The one that Angular's build brings along.
const { rolldown } = createRequire(createRequire(import.meta.url).resolve('@angular/build'))('rolldown');

const SMALL = 3000; // bytes, before compression
const ENTRY = 'all-of-the-start';

/**
 * Angular's build makes a file of everything that several screens share, however small, and each costs a
 * request. Here the small ones that a first visit needs join the start of the app, and all files get a bit
 * smaller. Returns what is in each now, as `{ inputs, imports }` by its name.
 */
export async function bundle(folder, outputs, screens) {
  const main = Object.keys(outputs).find(name => /^main-.*\.js$/.test(name));
  const files = [main, ...smallSharedFiles(outputs, screens)].map(name => `./${name}`);
  const start = [fetchFirst.name, ...files].map(id => `import ${JSON.stringify(id)};`);
  const build = await rolldown({
    input: { main: ENTRY },
    plugins: [
      fetchFirst,
      {
        name: 'start',
        resolveId: (id, importer) => {
          if (id === ENTRY) return id;
          return importer === ENTRY ? resolve(folder, id) : null;
        },
        load: id => (id === ENTRY ? start.join('') : null),
      },
    ],
  });
  const { output } = await build.generate({
    minify: true,
    entryFileNames: '[name]-[hash].js',
    chunkFileNames: ({ name }) => `${name.replace(/-[A-Z0-9]{8}$/, '')}-[hash].js`,
  });
  await build.close();

  for (const path of output.flatMap(({ moduleIds }) => moduleIds).filter(isAbsolute)) rmSync(path);
  const built = {};
  for (const { fileName, code, moduleIds, imports } of output) {
    writeFileSync(`${folder}/${fileName}`, code);
    const inputs = moduleIds.map(id => outputs[basename(id)]?.inputs);
    built[fileName] = { inputs: Object.assign({}, ...inputs), imports };
  }
  const page = readFileSync(`${folder}/index.html`, 'utf8')
    .replace(/<link rel="modulepreload"[^>]*>/g, '')
    .replace(main, output.find(({ isEntry }) => isEntry).fileName);
  writeFileSync(`${folder}/index.html`, page);
  return built;
}

/** Those that at least three of the screens for visitors need. */
function smallSharedFiles(outputs, screens) {
  const uses = new Map();
  for (const { guards, sources } of screens) {
    if (guards.includes('authGuard')) continue;
    const needed = new Set();
    const add = name => {
      if (needed.has(name) || !outputs[name]) return;
      needed.add(name);
      for (const { path, kind } of outputs[name].imports) if (kind === 'import-statement') add(path);
    };
    for (const source of sources) add(Object.keys(outputs).find(name => outputs[name].inputs[source]));
    for (const name of needed) uses.set(name, (uses.get(name) ?? 0) + 1);
  }
  return [...uses].filter(([name, count]) => count >= 3 && outputs[name].bytes < SMALL).map(([name]) => name);
}
