import { readFileSync, writeFileSync } from 'node:fs';

/**
 * Lets the start page paint before anything else has come, and fetch the files of the opened screen while the
 * app starts instead of after it.
 */
export function finishStartPage(folder, screens) {
  const path = `${folder}/index.html`;
  const page = readFileSync(path, 'utf8');
  const { main, font } = findStartFiles(folder);
  const files = [...new Set(screens.flatMap(screen => screen.files))];
  const list = screens.map(screen => [
    screen.path.replace(/:\w+/g, '[^/]+'),
    whoSees(screen.guards),
    screen.files.map(file => files.indexOf(file)),
  ]);
  const script = `<script>(${preload})(${[main, font, files, list].map(part => JSON.stringify(part))})</script>`;
  const finished = page
    .replace('<link rel="stylesheet"', '<link rel="stylesheet" media="print" onload="this.media=\'all\'"')
    .replace('</head>', () => `${script}</head>`);
  writeFileSync(path, finished);
}

/** What every first screen needs, by the names that the build has given it. */
export function findStartFiles(folder) {
  const page = readFileSync(`${folder}/index.html`, 'utf8');
  const [styles] = page.match(/styles-\w+\.css/);
  const [main] = page.match(/main-[\w-]+\.js/);
  const [font] = readFileSync(`${folder}/${styles}`, 'utf8').match(/media\/vazirmatn-core[\w-]+\.woff2/);
  return { styles, main, font };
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
  const find = path => screens.find(([pattern]) => new RegExp(`^${pattern}$`).test(path));
  const user = localStorage.getItem('ketavo_user');
  const seen = localStorage.getItem('ketavo_onboarding_seen');
  let screen = find(location.pathname.slice(1)) ?? find(user ? 'home' : 'welcome');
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
