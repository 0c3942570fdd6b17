import { resolve } from 'node:path';
import type { Plugin, RenderedChunk } from 'rolldown';
import { parseSync } from 'rolldown/utils';

const IN_THE_PAGE = resolve(import.meta.dirname, 'page/fetch-first.ts');

/** Lets every `import()` wait until its files lie in the browser's cache; page/fetch-first.ts says why. */
export const fetchFirst: Plugin = {
  name: 'fetch-first',
  transform(code, id) {
    return this.getModuleInfo(id)?.isEntry ? `import ${JSON.stringify(IN_THE_PAGE)};${code}` : null;
  },
  renderChunk(code, chunk, _, { chunks }) {
    const here = neededFiles(chunk.fileName, chunks);
    const { dynamicImports } = parseSync(chunk.fileName, code).module;
    let result = code;
    for (const { start, end, moduleRequest } of dynamicImports.toReversed()) {
      const name = code.slice(moduleRequest.start, moduleRequest.end).replace(/^["'`]\.\/|["'`]$/g, '');
      if (!chunks[name]) continue; // not of this build
      const missing = neededFiles(name, chunks).filter(file => !here.includes(file));
      const waiting = `fetchFirst(${JSON.stringify(missing)}).then(() => ${code.slice(start, end)})`;
      result = result.slice(0, start) + waiting + result.slice(end);
    }
    return result;
  },
};

/** The file and all that it imports, without what is loaded at the start anyway. */
export function neededFiles(
  name: string,
  built: Record<string, Pick<RenderedChunk, 'isEntry' | 'imports'>>,
): string[] {
  const found = new Set([name]);
  for (const file of found) for (const other of built[file]!.imports) found.add(other);
  return [...found].filter(file => !built[file]!.isEntry);
}
