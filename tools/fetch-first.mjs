const NAME = 'fetchFirst';
const ID = 'fetch-first';

/**
 * Browsers remember until the next reload that a module didn't come, however good the line is since then, and
 * so fail everything that shares it. They hold no such grudge against `fetch`. This plugin of the bundler lets
 * every `import()` wait until all its files lie in the cache: what a bad line lost can simply be asked for
 * again, and the files come side by side instead of one after the other.
 */
export const fetchFirst = {
  name: ID,
  resolveId: id => (id === ID ? id : null),
  load: id => (id === ID ? `globalThis.${NAME} = (${fetcher})();` : null),
  renderChunk(code, chunk, _, { chunks }) {
    const waiting = new Set();
    const result = code.replace(/\bimport\("\.\/([^"]+)"\)/g, (call, name) => {
      waiting.add(name);
      const here = neededFiles(chunk.fileName, chunks);
      const missing = neededFiles(name, chunks).filter(file => !here.includes(file));
      return `${NAME}(${JSON.stringify(missing)}).then(() => ${call})`;
    });
    const overlooked = chunk.dynamicImports.filter(name => !waiting.has(name));
    if (overlooked.length) {
      throw new Error(
        `${chunk.fileName} imports ${overlooked} in a form that tools/fetch-first.mjs does not know.`,
      );
    }
    return result;
  },
};

/** The file and all that it imports, without what is loaded at the start anyway. */
export function neededFiles(name, built, found = new Set()) {
  if (!name || found.has(name) || /^main-/.test(name)) return [...found];
  found.add(name);
  for (const file of built[name].imports) neededFiles(file, built, found);
  return [...found];
}

/** Runs in the page. */
function fetcher() {
  const links = document.querySelectorAll('link[rel=modulepreload]');
  const known = new Set(Array.from(links, link => link.getAttribute('href')));

  async function download(file) {
    try {
      const reply = await fetch(file);
      // Where the server is away, a proxy answers for it: the file is not gone.
      if (!reply.ok) throw new (reply.status < 500 ? Error : TypeError)(reply.statusText);
      await reply.arrayBuffer();
      known.add(file);
    } catch (cause) {
      throw new TypeError(`The module ${file} did not come.`, { cause });
    }
  }

  return files => Promise.all(files.filter(file => !known.has(file)).map(download));
}
