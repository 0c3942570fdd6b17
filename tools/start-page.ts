import { readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { minifySync, transformSync } from 'rolldown/utils';
import type { BuiltScreen } from './screens';

const PRELOAD = resolve(import.meta.dirname, 'page/preload.ts');

/**
 * Lets the start page paint before anything else has come, and fetch the files of the opened screen while the
 * app starts instead of after it.
 */
export function finishStartPage(folder: string, screens: BuiltScreen[]) {
  const path = `${folder}/index.html`;
  const page = withoutNotes(readFileSync(path, 'utf8'));
  const { main, font } = findStartFiles(folder);
  const shown = [
    ...screens.filter(({ path, guards }) => path === 'home' || whoSees(guards) !== 'user'),
    { path: '.*', guards: ['authGuard'], files: findFrame(screens) },
  ];
  const files = [...new Set(shown.flatMap(screen => screen.files))];
  const list = shown.map(screen => [
    screen.path.replace(/:\w+/g, '[^/]+'),
    whoSees(screen.guards),
    screen.files.map(file => files.indexOf(file)),
  ]);
  const define = { START: JSON.stringify([main, font, files, list]) };
  const { code } = transformSync(PRELOAD, readFileSync(PRELOAD, 'utf8'), { define });
  const script = `<script>${code}</script>`;
  const styles = '<link rel="stylesheet"';
  const finished = replaceOnce(page, styles, `${styles} media="print"`);
  writeFileSync(path, withShortScripts(replaceOnce(finished, '</head>', `${script}</head>`)));
}

/** Its comments and indents would come before everything else that a visitor waits for. */
const withoutNotes = (page: string) =>
  page.replace(/<!--.*?-->|^ *\/\/[^\n]*/gms, '').replace(/\n\s+/g, '\n');

const withShortScripts = (page: string) =>
  page.replace(/(?<=<script>).*?(?=<\/script>)/gs, script => {
    const { code, errors } = minifySync('inline.js', script, { module: false });
    if (errors.length) throw new Error(`A script of index.html can't be read: ${errors[0]?.message}`);
    return code;
  });

/** What most screens for users need: that they are many must not make this page longer. */
function findFrame(screens: BuiltScreen[]) {
  const forUsers = screens.filter(({ guards }) => whoSees(guards) === 'user');
  const uses = (file: string) => forUsers.filter(({ files }) => files.includes(file)).length;
  return [...new Set(forUsers.flatMap(({ files }) => files))].filter(
    file => uses(file) > forUsers.length / 2,
  );
}

/** What every first screen needs, by the names that the build has given it. */
export function findStartFiles(folder: string) {
  const page = `${folder}/index.html`;
  const styles = findName(page, /styles-\w+\.css/);
  const main = findName(page, /main-[\w-]+\.js/);
  const font = findName(`${folder}/${styles}`, /media\/vazirmatn-core[\w-]+\.woff2/);
  return { styles, main, font };
}

function findName(file: string, pattern: RegExp) {
  const [name] = readFileSync(file, 'utf8').match(pattern) ?? [];
  if (!name) throw new Error(`${file} names nothing like ${pattern.source}.`);
  return name;
}

/** Fails unless the text stands there exactly once, so that a page of another shape is noticed. */
export function replaceOnce(page: string, text: string, replacement: string) {
  const parts = page.split(text);
  if (parts.length !== 2) throw new Error(`index.html holds ${text} ${parts.length - 1} times, not once.`);
  return parts.join(replacement);
}

function whoSees(guards: string[]) {
  if (guards.includes('authGuard')) return 'user';
  return guards.some(guard => /^(landing|welcome|guest)Guard$/.test(guard)) ? 'visitor' : '';
}
