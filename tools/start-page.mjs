import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

/**
 * Lets the start page paint before anything else has come, and fetch the files of the opened screen beside the
 * app instead of after it.
 */
export function finishStartPage(folder, screens) {
  const path = `${folder}/index.html`;
  const files = [...new Set(screens.flatMap(screen => screen.files))];
  const list = screens.map(screen => [
    screen.path.replace(/:\w+/g, '[^/]+'),
    whoSees(screen.guards),
    screen.files.map(file => files.indexOf(file)),
  ]);
  const script = `<script>(${preload})(${JSON.stringify(files)},${JSON.stringify(list)})</script>`;
  const page = readFileSync(path, 'utf8')
    // The splash has its own styles and need not wait for those of the app.
    .replace('<link rel="stylesheet"', `<link rel="stylesheet" media="print" onload="this.media='all'"`)
    .replace('</head>', () => `${script}</head>`);
  writeFileSync(path, page);
  correctHash(folder, path);
}

function whoSees(guards) {
  if (guards.includes('authGuard')) return 'user';
  return guards.some(guard => /^(landing|welcome|guest)Guard$/.test(guard)) ? 'visitor' : '';
}

/** The service worker takes only files that are as they were when it was built. */
function correctHash(folder, path) {
  const worker = `${folder}/ngsw.json`;
  if (!existsSync(worker)) return;
  const manifest = JSON.parse(readFileSync(worker, 'utf8'));
  manifest.hashTable['/index.html'] = createHash('sha1').update(readFileSync(path)).digest('hex');
  writeFileSync(worker, JSON.stringify(manifest));
}

/** Runs in the page. It foresees where the guards of the app will lead. */
function preload(files, screens) {
  const find = path => screens.find(([pattern]) => new RegExp(`^${pattern}$`).test(path));
  const user = localStorage.getItem('ketavo_user');
  const seen = localStorage.getItem('ketavo_onboarding_seen');
  let screen = find(location.pathname.slice(1)) ?? find('home');
  if (user && screen[1] === 'visitor') screen = find('home');
  if (!user && screen[1] === 'user') screen = (!seen && find('welcome')) || find('auth/login');
  for (const index of screen[2]) {
    document.head.append(
      Object.assign(document.createElement('link'), { rel: 'modulepreload', href: files[index] }),
    );
  }
}
