import { readFileSync, writeFileSync } from 'node:fs';
import { minifySync } from 'rolldown/experimental';

/**
 * Lets the start page paint before anything else has come, and fetch the files of the opened screen while the
 * app starts instead of after it.
 */
export function finishStartPage(folder, screens) {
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
  const script = `<script>(${preload})(${[main, font, files, list].map(part => JSON.stringify(part))})</script>`;
  const styles = '<link rel="stylesheet"';
  const finished = replaceOnce(page, styles, `${styles} media="print"`);
  writeFileSync(path, withShortScripts(replaceOnce(finished, '</head>', `${script}</head>`)));
}

/** Its comments and indents would come before everything else that a visitor waits for. */
const withoutNotes = page => page.replace(/<!--.*?-->|^ *\/\/[^\n]*/gms, '').replace(/\n\s+/g, '\n');

const withShortScripts = page =>
  page.replace(/(?<=<script>).*?(?=<\/script>)/gs, script => {
    const { code, errors } = minifySync('inline.js', script, { module: false });
    if (errors.length) throw new Error(`A script of index.html can't be read: ${errors[0].message}`);
    return code;
  });

/** What most screens for users need: that they are many must not make this page longer. */
function findFrame(screens) {
  const forUsers = screens.filter(({ guards }) => whoSees(guards) === 'user');
  const uses = file => forUsers.filter(({ files }) => files.includes(file)).length;
  return [...new Set(forUsers.flatMap(({ files }) => files))].filter(
    file => uses(file) > forUsers.length / 2,
  );
}

/** What every first screen needs, by the names that the build has given it. */
export function findStartFiles(folder) {
  const page = `${folder}/index.html`;
  const styles = findName(page, /styles-\w+\.css/);
  const main = findName(page, /main-[\w-]+\.js/);
  const font = findName(`${folder}/${styles}`, /media\/vazirmatn-core[\w-]+\.woff2/);
  return { styles, main, font };
}

function findName(file, pattern) {
  const [name] = readFileSync(file, 'utf8').match(pattern) ?? [];
  if (!name) throw new Error(`${file} names nothing like ${pattern.source}.`);
  return name;
}

/** Fails unless the text stands there exactly once, so that a page of another shape is noticed. */
export function replaceOnce(page, text, replacement) {
  const parts = page.split(text);
  if (parts.length !== 2) throw new Error(`index.html holds ${text} ${parts.length - 1} times, not once.`);
  return parts.join(replacement);
}

function whoSees(guards) {
  if (guards.includes('authGuard')) return 'user';
  return guards.some(guard => /^(landing|welcome|guest)Guard$/.test(guard)) ? 'visitor' : '';
}

/**
 * Runs in the page. On a slow line whatever comes along with the app makes it late. So of all that the first
 * screen needs only its code comes at once, and the font follows while the app starts.
 * Which screen that is it foresees as the guards will choose it.
 */
function preload(main, font, files, screens) {
  // The page's security policy allows no handlers in its tags.
  const styles = document.querySelector('link[media=print]');
  const apply = () => (styles.media = 'all');
  if (styles.sheet) apply();
  else styles.onload = apply;

  const find = path => screens.find(([pattern]) => new RegExp(`^${pattern}$`).test(path));
  const user = localStorage.getItem('ketavo_user');
  const seen = localStorage.getItem('ketavo_onboarding_seen');
  let screen = find(location.pathname.slice(1));
  if (user && screen[1] === 'visitor') screen = find('home');
  if (!user && (screen[1] === 'user' || (seen && screen === find('welcome')))) {
    screen = find(seen ? 'auth/login' : 'welcome');
  }

  const addLink = properties =>
    document.head.appendChild(Object.assign(document.createElement('link'), properties));
  const [link] = [main, ...screen[2].map(index => files[index])].map(href =>
    addLink({ rel: 'modulepreload', href }),
  );
  link.onload = () => addLink({ rel: 'preload', as: 'font', href: font, crossOrigin: '' });
}
