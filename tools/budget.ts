import { existsSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { BuiltScreen } from './screens';
import { findStartFiles } from './start-page';

/** Besides its files a first screen asks the server two questions and shows a picture. */
const OTHER_REQUESTS = 3;

type Needs = Record<'kB' | 'requests', number>;

/** Adds up what each screen loads, with nothing in the browser yet, and says which need too much. */
export function checkBudget(folder: string, screens: BuiltScreen[]): boolean {
  const { visitorScreen, signedInScreen } = JSON.parse(readFileSync('client/budgets.json', 'utf8')) as Record<
    'visitorScreen' | 'signedInScreen',
    Partial<Needs>
  >;
  const start = ['index.html', 'icons/sprite.svg', ...Object.values(findStartFiles(folder))];

  const shares = screens.flatMap(({ path, guards, files }) => {
    const needed = [...start, ...files];
    const bytes = needed.reduce((sum, name) => sum + sentSize(join(folder, name)), 0);
    const needs = { kB: bytes / 1000, requests: needed.length + OTHER_REQUESTS };
    const limits = guards.includes('authGuard') ? signedInScreen : visitorScreen;
    return (Object.keys(limits) as (keyof Needs)[]).map(unit => ({
      path,
      unit,
      limit: limits[unit]!,
      need: needs[unit],
    }));
  });
  shares.sort((one, other) => other.need / other.limit - one.need / one.limit);
  const tooMuch = shares.filter(({ need, limit }) => need > limit);
  for (const { path, unit, limit, need } of tooMuch.length ? tooMuch : shares.slice(0, 1)) {
    console.log(
      `/${path} takes ${Number(need.toFixed(2))} ${unit} of the ${limit} that client/budgets.json allows.`,
    );
  }
  return tooMuch.length === 0;
}

const sentSize = (path: string) => statSync(existsSync(`${path}.br`) ? `${path}.br` : path).size;
