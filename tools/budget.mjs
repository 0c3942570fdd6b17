import { existsSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** Adds up what a first visit loads before its screen works, and says which screens weigh too much. */
export function checkBudget(folder, screens) {
  const { firstVisit } = JSON.parse(readFileSync('client/budgets.json', 'utf8'));
  const size = name => {
    const packed = join(folder, `${name}.br`);
    return statSync(existsSync(packed) ? packed : join(folder, name)).size;
  };
  const page = readFileSync(join(folder, 'index.html'), 'utf8');
  const [styles] = page.match(/styles-\w+\.css/);
  const [main] = page.match(/main-[\w-]+\.js/);
  const fonts = readFileSync(join(folder, styles), 'utf8').match(/media\/vazirmatn-core[\w-]+\.woff2/g) ?? [];
  const start = ['index.html', styles, main, 'icons/sprite.svg', ...fonts];
  const sum = names => names.reduce((total, name) => total + size(name), 0) / 1000;
  const weights = screens.map(({ path, files }) => ({ path, kb: sum(start) + sum(files) }));
  const heaviest = weights.reduce((one, other) => (other.kb > one.kb ? other : one));
  const tooHeavy = weights.filter(({ kb }) => kb > firstVisit.kB);

  console.log(
    `First visit: ${sum(start).toFixed()} kB, with the heaviest screen (/${heaviest.path}) ${heaviest.kb.toFixed()} kB.`,
  );
  for (const { path, kb } of tooHeavy) {
    console.error(
      `/${path} takes ${kb.toFixed()} kB on a first visit; client/budgets.json allows ${firstVisit.kB}.`,
    );
  }
  return tooHeavy.length === 0;
}
