import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { rolldown } from 'rolldown';
import { fetchFirst } from './fetch-first';
import { findMain, groupFiles, type Outputs, withImports } from './groups';
import type { BuiltFiles, Screen } from './screens';
import { replaceOnce } from './start-page';

/** Chromium then compiles a file in the background while it arrives, instead of each function at its first call. */
const COMPILE_AT_ONCE = '//# allFunctionsCalledOnLoad\n';

/**
 * Bundles the files of Angular's build once more, into fewer and smaller ones that are fetched before they are
 * imported. Angular's own optimization (`NG_BUILD_OPTIMIZE_CHUNKS`) leaves twice as many requests.
 */
export async function bundle(folder: string, outputs: Outputs, screens: Screen[]): Promise<BuiltFiles> {
  const main = findMain(outputs);
  const groups = groupFiles(outputs, screens);
  const build = await rolldown({
    checks: { pluginTimings: false },
    input: { main: join(folder, main) },
    plugins: [
      fetchFirst,
      {
        name: 'groups',
        // The bundler makes one file of what is never loaded apart: so whoever needs one file of a group imports all.
        // Files of a group that imported each other would run in a wrong order, so only the entries do it.
        transform(code, id) {
          const name = basename(id);
          if (!outputs[name]?.entryPoint) return null;
          const needed = [...withImports([name], outputs, groups)];
          return code + needed.map(file => `import './${file}';`).join('');
        },
      },
    ],
  });
  const { output } = await build.generate({
    minify: true,
    entryFileNames: '[name]-[hash].js',
    chunkFileNames: ({ name }) => `${name.replace(/-[A-Z0-9]{8}$/, '')}-[hash].js`,
  });
  await build.close();

  const built: BuiltFiles = {};
  for (const file of output) {
    if (file.type === 'asset') continue;
    const bundled = file.moduleIds.map(id => basename(id)).filter(name => outputs[name]);
    for (const name of bundled) rmSync(join(folder, name));
    const inputs = Object.assign({}, ...bundled.map(name => outputs[name]!.inputs)) as Record<
      string,
      unknown
    >;
    built[file.fileName] = { isEntry: file.isEntry, imports: file.imports, inputs };
    writeFileSync(join(folder, file.fileName), COMPILE_AT_ONCE + file.code);
  }
  const path = join(folder, 'index.html');
  const page = readFileSync(path, 'utf8').replace(/<link rel="modulepreload"[^>]*>/g, '');
  const newMain = output.find(file => file.type === 'chunk' && file.isEntry)!.fileName;
  writeFileSync(path, replaceOnce(page, main, newMain));
  return built;
}
