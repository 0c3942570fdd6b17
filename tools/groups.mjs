/** By the names that Angular's build gives: what the app starts with, and what several parts share. */
export const isMain = name => /^main-.*\.js$/.test(name);
const isShared = name => /^chunk-.*\.js$/.test(name);

const SMALL = 3000; // bytes, before compression; a request costs as much

/**
 * Which of the files that several parts share are better one: `start` comes with the start of the app, each of
 * `groups` as one file. What visitors need is cut only by who among them needs it, so that they fetch no more
 * files, and no larger ones, when there are more screens for users.
 */
export function groupFiles(outputs, screens) {
  const main = Object.keys(outputs).find(isMain);
  const forUsers = screens.filter(({ guards }) => guards.includes('authGuard'));
  const forVisitors = screens.filter(screen => !forUsers.includes(screen));

  const atStart = withImports([main], outputs);
  const free = new Set(Object.keys(outputs).filter(name => isShared(name) && !atStart.has(name)));
  const take = names => names.filter(name => free.delete(name));
  const size = names => names.reduce((sum, name) => sum + outputs[name].bytes, 0);

  /** The files that the same ones of these entries need, together. */
  const cutByNeed = entries => {
    const whoNeeds = new Map();
    for (const entry of entries) {
      for (const name of withImports([entry], outputs)) {
        if (free.has(name)) whoNeeds.set(name, `${whoNeeds.get(name) ?? ''} ${entry}`);
      }
    }
    return [...new Set(whoNeeds.values())].map(who =>
      take([...whoNeeds.keys()].filter(name => whoNeeds.get(name) === who)),
    );
  };
  const entries = findVisitorsEntries(outputs, forUsers, forVisitors);
  const firstSources = forVisitors.flatMap(({ sources }) => sources);
  const first = entries.filter(entry => firstSources.some(source => outputs[entry].inputs[source]));
  const groups = [...cutByNeed(first), ...cutByNeed(entries)];

  const sharedByMany = sharedFiles(outputs, forVisitors, 3);
  const joinsStart = group => size(group) < SMALL && sharedByMany.includes(group[0]);
  const start = [main, ...groups.filter(joinsStart).flat()];
  const others = groups.filter(group => !joinsStart(group));
  const frame = take(sharedFiles(outputs, forUsers, forUsers.length / 3));
  return { start, groups: [...mergeSignIn(outputs, screens, others), frame] };
}

/** What only the screens for signing in share is one file: most visitors see several of them. */
function mergeSignIn(outputs, screens, groups) {
  const isForSigningIn = ({ path }) => path.startsWith('auth/');
  const there = sharedFiles(outputs, screens.filter(isForSigningIn), 2);
  const elsewhere = sharedFiles(
    outputs,
    screens.filter(screen => !isForSigningIn(screen) && !screen.guards.includes('authGuard')),
    1,
  );
  const isOnlyThere = ([name]) => there.includes(name) && !elsewhere.includes(name);
  return [groups.filter(isOnlyThere).flat(), ...groups.filter(group => !isOnlyThere(group))];
}

/** The screens and later parts that somebody can get to who is not signed in. */
function findVisitorsEntries(outputs, forUsers, forVisitors) {
  const open = forVisitors.flatMap(({ sources }) => sources);
  const closed = forUsers.flatMap(({ sources }) => sources).filter(source => !open.includes(source));
  const found = new Set(Object.keys(outputs).filter(isMain));
  for (const name of found) {
    for (const { path } of outputs[name].imports) {
      if (outputs[path] && !closed.some(source => outputs[path].inputs[source])) found.add(path);
    }
  }
  return [...found].filter(name => outputs[name].entryPoint && !isMain(name));
}

/** The files that at least so many of these screens need. */
function sharedFiles(outputs, screens, least) {
  const uses = new Map();
  for (const { sources } of screens) {
    const own = sources.map(source => Object.keys(outputs).find(name => outputs[name].inputs[source]));
    for (const name of withImports(own, outputs)) uses.set(name, (uses.get(name) ?? 0) + 1);
  }
  return [...uses].filter(([, count]) => count >= least).map(([name]) => name);
}

export function withImports(names, outputs) {
  const all = new Set(names);
  for (const name of all) {
    for (const { path, kind } of outputs[name].imports) if (kind === 'import-statement') all.add(path);
  }
  return all;
}
