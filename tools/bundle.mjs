import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, isAbsolute, resolve } from 'node:path';
import { rolldown } from 'rolldown';
import { fetchFirst } from './fetch-first.mjs';
import { replaceOnce } from './start-page.mjs';

const SMALL = 3000; // bytes, before compression
/** Chromium then compiles a file in the background while it arrives, instead of each function at its first call. */
const COMPILE_AT_ONCE = '//# allFunctionsCalledOnLoad\n';
const ENTRY = 'all-of-the-start';

/**
 * Angular's build makes a file of everything that several screens share, however small, and each costs a
 * request. Here the small ones that a first visit needs join the start of the app, what the sign-in screens
 * share becomes one file, and all files get a bit smaller. Returns what is in each now, as
 * `{ inputs, imports }` by its name.
 */
export async function bundle(folder, outputs, screens) {
  const main = Object.keys(outputs).find(name => /^main-.*\.js$/.test(name));
  const forVisitors = screens.filter(({ guards }) => !guards.includes('authGuard'));
  const first = [main, ...sharedFiles(outputs, forVisitors, 3).filter(name => outputs[name].bytes < SMALL)];
  const atStart = withImports(first, outputs);
  const forSigningIn = screens.filter(({ path }) => path.startsWith('auth/'));
  const elsewhere = new Set(
    sharedFiles(
      outputs,
      forVisitors.filter(screen => !forSigningIn.includes(screen)),
      1,
    ),
  );
  const signIn = sharedFiles(outputs, forSigningIn, 2).filter(
    name => /^chunk-/.test(name) && !atStart.has(name) && !elsewhere.has(name),
  );
  const start = `import '${fetchFirst.name}';${importAll(first)}`;
  const build = await rolldown({
    input: { main: ENTRY },
    plugins: [
      fetchFirst,
      keepTogether(signIn, outputs),
      {
        name: 'start',
        resolveId: (id, importer) => {
          if (id === ENTRY) return id;
          return importer === ENTRY ? resolve(folder, id) : null;
        },
        load: id => (id === ENTRY ? start : null),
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

/** Whoever imports one of these files imports them all, and the bundler makes one of what is never seen apart. */
function keepTogether(names, outputs) {
  const usesThem = name =>
    !names.includes(name) &&
    outputs[name]?.imports.some(({ path, kind }) => kind === 'import-statement' && names.includes(path));
  return {
    name: 'together',
    transform: (code, id) => (usesThem(basename(id)) ? importAll(names) + code : null),
  };
}

/** The files that at least so many of these screens need. */
function sharedFiles(outputs, screens, least) {
  const uses = new Map();
  for (const { sources } of screens) {
    const own = sources.map(source => Object.keys(outputs).find(name => outputs[name].inputs[source]));
    for (const name of withImports(own, outputs)) uses.set(name, (uses.get(name) ?? 0) + 1);
  }
  return [...uses].filter(([, count]) => count >= least).map(([name]) => name);
}

function withImports(names, outputs) {
  const all = new Set(names);
  for (const name of all) {
    for (const { path, kind } of outputs[name].imports) if (kind === 'import-statement') all.add(path);
  }
  return all;
}
