import { fileOf, type Screen } from './screens';

/** The files of Angular's build by their names, as `ng build --stats-json` tells of them. */
export type Outputs = Record<string, Output>;
interface Output {
  bytes: number;
  /** The source file, if the app loads this by `import()` or starts with it. */
  entryPoint?: string;
  inputs: Record<string, unknown>;
  imports: { path: string; kind: string }[];
}

/** Files that will be one, and the screens that need any of them. */
interface Group {
  files: string[];
  bytes: number;
  neededBy: Set<unknown>;
}

/**
 * One request more costs as much as this many bytes (before compression) that a screen loads for nothing. Screens for
 * users share far more, most of which is there after the first one.
 */
const REQUEST = { visitor: 3500, user: 2200 };

/**
 * Angular's build makes a file of everything that several parts share, however small, and each costs a request.
 * Returns which of them should be one; those in the first group join the start of the app.
 */
export function groupFiles(outputs: Outputs, screens: Screen[]): string[][] {
  const main = findMain(outputs);
  const start = withImports([main], outputs);
  const sizeOf = (files: Iterable<string>) =>
    [...files].reduce((bytes, name) => bytes + outputs[name]!.bytes, 0);
  const filesOf = ({ sources }: Screen) =>
    withImports(
      sources.map(source => fileOf(source, outputs)),
      outputs,
    );
  const isForUsers = ({ guards }: Screen) => guards.includes('authGuard');
  const forUsers = screens.filter(isForUsers).map(filesOf);
  const forVisitors = screens.filter(screen => !isForUsers(screen)).map(filesOf);
  const usersFiles = union(forUsers);
  const visitorsFiles = union(forVisitors);

  const shared = [...union([visitorsFiles, usersFiles])].filter(
    name => !start.has(name) && !outputs[name]!.entryPoint,
  );
  const alone = (files: string[], screens: Set<string>[]): Group[] =>
    files.map(name => ({
      files: [name],
      bytes: sizeOf([name]),
      neededBy: new Set(screens.filter(needed => needed.has(name))),
    }));
  // All screens for users count as one here, so that visitors load the same however many of them there are.
  const counted = [usersFiles, ...forVisitors];
  const groups = [
    ...join(REQUEST.visitor, [
      { files: [main], bytes: sizeOf(start), neededBy: new Set(counted) },
      ...alone(
        shared.filter(name => visitorsFiles.has(name)),
        counted,
      ),
    ]),
    ...join(
      REQUEST.user,
      alone(
        shared.filter(name => !visitorsFiles.has(name)),
        forUsers,
      ),
    ),
  ];
  return groups.map(({ files }) => files);
}

const union = (sets: Set<string>[]) => new Set(sets.flatMap(set => [...set]));

/** Joins whichever two save most, until nothing is saved any more. */
function join(request: number, groups: Group[]): Group[] {
  let best = { saved: 0, one: 0, other: 0 };
  groups.forEach((group, one) => {
    for (let other = one + 1; other < groups.length; other++) {
      const saved = savedBytes(request, group, groups[other]!);
      if (saved > best.saved) best = { saved, one, other };
    }
  });
  if (!best.saved) return groups;
  const [one, other] = [groups[best.one]!, groups[best.other]!];
  const joined = {
    files: [...one.files, ...other.files],
    bytes: one.bytes + other.bytes,
    neededBy: new Set([...one.neededBy, ...other.neededBy]),
  };
  return join(request, groups.with(best.one, joined).toSpliced(best.other, 1));
}

function savedBytes(request: number, one: Group, other: Group): number {
  let both = 0;
  for (const screen of one.neededBy) if (other.neededBy.has(screen)) both++;
  const forNothing = (one.neededBy.size - both) * other.bytes + (other.neededBy.size - both) * one.bytes;
  return both * request - forNothing;
}

export const findMain = (outputs: Outputs) => Object.keys(outputs).find(name => /^main-.*\.js$/.test(name))!;

/** These files, what they import, and the rest of each group that any of them is in. */
export function withImports(names: string[], outputs: Outputs, groups: string[][] = []): Set<string> {
  const all = new Set(names);
  for (const name of all) {
    for (const { path, kind } of outputs[name]!.imports) if (kind === 'import-statement') all.add(path);
    for (const file of groups.find(group => group.includes(name)) ?? []) all.add(file);
  }
  return all;
}
