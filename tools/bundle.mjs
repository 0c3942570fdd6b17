import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, isAbsolute, resolve } from 'node:path';
import { rolldown } from 'rolldown';
import { fetchFirst } from './fetch-first.mjs';
import { groupFiles, isMain, withImports } from './groups.mjs';
import { replaceOnce } from './start-page.mjs';

/** Chromium then compiles a file in the background while it arrives, instead of each function at its first call. */
const COMPILE_AT_ONCE = '//# allFunctionsCalledOnLoad\n';
const ENTRY = 'all-of-the-start';

/**
 * Angular's build makes a file of everything that several screens share, however small, and each costs a
 * request. Here the small ones that a first visit needs join the start of the app, others that belong together
 * become one file, and all files get a bit smaller. Returns what is in each now, as `{ inputs, imports }` by its
 * name.
 */
export async function bundle(folder, outputs, screens) {
  const main = Object.keys(outputs).find(isMain);
  const { start, groups } = groupFiles(outputs, screens);
  const build = await rolldown({
    checks: { pluginTimings: false },
    input: { main: ENTRY },
    plugins: [
      fetchFirst,
      keepTogether(groups, outputs),
      {
        name: 'start',
        resolveId: (id, importer) => {
          if (id === ENTRY) return id;
          return importer === ENTRY ? resolve(folder, id) : null;
        },
        load: id => (id === ENTRY ? `import '${fetchFirst.name}';${importAll(start)}` : null),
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
    writeFileSync(`${folder}/${fileName}`, COMPILE_AT_ONCE + code);
    const inputs = moduleIds.map(id => outputs[basename(id)]?.inputs);
    built[fileName] = { inputs: Object.assign({}, ...inputs), imports };
  }
  const page = readFileSync(`${folder}/index.html`, 'utf8').replace(/<link rel="modulepreload"[^>]*>/g, '');
  const { fileName } = output.find(({ isEntry }) => isEntry);
  writeFileSync(`${folder}/index.html`, replaceOnce(page, main, fileName));
  return built;
}

const importAll = names => names.map(name => `import './${name}';`).join('');

/** Whoever loads one file of a group loads them all, and the bundler makes one of what is never seen apart. */
function keepTogether(groups, outputs) {
  return {
    name: 'together',
    transform(code, id) {
      const name = basename(id);
      return outputs[name]?.entryPoint ? code + importAll(neededGroups(name, groups, outputs).flat()) : null;
    },
  };
}

/** Also those that only other files of a needed group need. */
function neededGroups(name, groups, outputs) {
  let found = [];
  for (;;) {
    const files = withImports([name, ...found.flat()], outputs);
    const needed = groups.filter(group => group.some(file => files.has(file)));
    if (needed.length === found.length) return found;
    found = needed;
  }
}
