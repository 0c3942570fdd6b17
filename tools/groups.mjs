/** By the names that Angular's build gives: what the app starts with, and what several parts share. */
export const isMain = name => /^main-.*\.js$/.test(name);
const isShared = name => /^chunk-.*\.js$/.test(name);

const SMALL = 3000; // bytes, before compression; a request costs as much

/**
 * Which of the files that several parts share are better one: `start` comes with the start of the app, each of
 * `groups` as one file. For visitors they are cut only by who among them needs what, and whether any user does: so
 * visitors fetch no more files, and no larger ones, when there are more screens for users.
 */
export function groupFiles(outputs, screens) {
  const main = Object.keys(outputs).find(isMain);
  const forUsers = screens.filter(({ guards }) => guards.includes('authGuard'));
  const forVisitors = screens.filter(screen => !forUsers.includes(screen));
  const forSigningIn = forVisitors.filter(({ path }) => path.startsWith('auth/'));
  const others = forVisitors.filter(screen => !forSigningIn.includes(screen));

  const atStart = withImports([main], outputs);
  const free = new Set(Object.keys(outputs).filter(name => isShared(name) && !atStart.has(name)));
  const take = names => names.filter(name => free.delete(name));
  const size = names => names.reduce((sum, name) => sum + outputs[name].bytes, 0);

  const visitorsEntries = findVisitorsEntries(outputs, forUsers, forVisitors);
  const usersEntries = Object.keys(outputs).filter(
    name => outputs[name].entryPoint && !isMain(name) && !visitorsEntries.includes(name),
  );
  const usersFiles = withImports(usersEntries, outputs);
  const split = (group, isFirst) => [group.filter(isFirst), group.filter(name => !isFirst(name))];

  const start = [main];
  const groups = [];
  const signIn = []; // most who come to sign in see several of these screens
  const sharedByMany = sharedFiles(outputs, forVisitors, 3);
  const neededElsewhere = sharedFiles(outputs, others, 1);
  const neededTwice = sharedFiles(outputs, forSigningIn, 2);
  for (const group of groupByNeed(outputs, forVisitors, free)) {
    take(group);
    const [forUsersToo, onlyForVisitors] = split(group, name => usersFiles.has(name));
    if (size(group) < SMALL && sharedByMany.includes(group[0])) start.push(...group);
    else if (neededTwice.includes(group[0]) && !neededElsewhere.includes(group[0])) signIn.push(...group);
    else if (size(onlyForVisitors) < SMALL) groups.push(group);
    else groups.push(forUsersToo, onlyForVisitors);
  }
  groups.push(...split(signIn, name => usersFiles.has(name)));

  const visitorsFiles = withImports(visitorsEntries, outputs);
  const frame = take(sharedFiles(outputs, forUsers, forUsers.length / 3));
  groups.push(...split(frame, name => visitorsFiles.has(name)));
  return { start, groups };
}

/** The files that the same ones of these screens need, together. */
function groupByNeed(outputs, screens, files) {
  const whoNeeds = new Map();
  for (const { path, sources } of screens) {
    for (const name of withImports(filesOf(sources, outputs), outputs)) {
      if (files.has(name)) whoNeeds.set(name, `${whoNeeds.get(name) ?? ''} ${path}`);
    }
  }
  return [...new Set(whoNeeds.values())].map(who =>
    [...whoNeeds.keys()].filter(name => whoNeeds.get(name) === who),
  );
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
    for (const name of withImports(filesOf(sources, outputs), outputs))
      uses.set(name, (uses.get(name) ?? 0) + 1);
  }
  return [...uses].filter(([, count]) => count >= least).map(([name]) => name);
}

const filesOf = (sources, outputs) =>
  sources.map(source => Object.keys(outputs).find(name => outputs[name].inputs[source]));

export function withImports(names, outputs) {
  const all = new Set(names);
  for (const name of all) {
    for (const { path, kind } of outputs[name].imports) if (kind === 'import-statement') all.add(path);
  }
  return all;
}
