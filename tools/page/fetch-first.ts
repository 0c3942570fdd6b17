/**
 * Browsers remember until the next reload that a module didn't come, however good the line is since then, and so
 * fail everything that shares it. They hold no such grudge against `fetch`. The build lets every `import()` wait
 * until all its files lie in the cache: what a bad line lost can simply be asked for again, and the files come side
 * by side instead of one after the other.
 */
declare global {
  var fetchFirst: (files: string[]) => Promise<unknown>;
}

const links = document.querySelectorAll('link[rel=modulepreload]');
const known = new Set(Array.from(links, link => link.getAttribute('href')));

async function download(file: string) {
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

globalThis.fetchFirst = files => Promise.all(files.filter(file => !known.has(file)).map(download));

export {};
