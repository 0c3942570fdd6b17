import { readFileSync, writeFileSync } from 'node:fs';

/**
 * Lets the start page paint before anything else has come, and fetch the files of the opened screen while the
 * app starts instead of after it.
 */
export function finishStartPage(folder, screens) {
  const path = `${folder}/index.html`;
  const page = readFileSync(path, 'utf8');
  const [main] = page.match(/main-[\w-]+\.js/);
  const files = [...new Set(screens.flatMap(screen => screen.files))];
  const list = screens.map(screen => [
    screen.path.replace(/:\w+/g, '[^/]+'),
    whoSees(screen.guards),
    screen.files.map(file => files.indexOf(file)),
  ]);
  const script = `<script>(${preload})(${[main, files, list].map(part => JSON.stringify(part))})</script>`;
  const finished = page
    .replace('<link rel="stylesheet"', '<link rel="stylesheet" media="print"')
    .replace('</head>', () => `${script}</head>`);
  writeFileSync(path, finished);
}

function whoSees(guards) {
  if (guards.includes('authGuard')) return 'user';
  return guards.some(guard => /^(landing|welcome|guest)Guard$/.test(guard)) ? 'visitor' : '';
}

/**
 * Runs in the page. On a slow line whatever comes along with the app makes it late. So of all that the first
 * screen needs only its code comes at once, and the font, which the styles ask for, follows while the app starts.
 * Which screen that is it foresees as the guards will choose it.
 */
function preload(main, files, screens) {
  const find = path => screens.find(([pattern]) => new RegExp(`^${pattern}$`).test(path));
  const user = localStorage.getItem('ketavo_user');
  const seen = localStorage.getItem('ketavo_onboarding_seen');
  let screen = find(location.pathname.slice(1)) ?? find(user ? 'home' : 'welcome');
  if (user && screen[1] === 'visitor') screen = find('home');
  if (!user && (screen[1] === 'user' || (seen && screen === find('welcome')))) {
    screen = find(seen ? 'auth/login' : 'welcome');
  }

  const fetchModule = href =>
    document.head.appendChild(Object.assign(document.createElement('link'), { rel: 'modulepreload', href }));
  const link = fetchModule(main);
  for (const index of screen[2]) fetchModule(files[index]);

  const dress = () => document.querySelector('link[media=print]')?.removeAttribute('media');
  if (link.relList.supports('modulepreload')) link.onload = link.onerror = dress;
  else document.addEventListener('DOMContentLoaded', dress);
}
