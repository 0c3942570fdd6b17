/*
 * Turns a route table, read as source text, into a flat list of screens, and then names the built
 * files that each screen needs. readTable parses one file with the TypeScript compiler and hands
 * its list to readRoutes, which calls readRoute for each entry. That one calls back into either of
 * them for children, passing its own path, guards and sources down as their parent. findFiles
 * takes the finished list together with the build's result.
 */
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import ts from 'typescript';
import { neededFiles } from './fetch-first';

/** An entry of the route table, with the source files that it loads. */
export interface Screen {
  /**
   * Joined from all parents' paths, without a leading slash.
   */
  path: string;
  /**
   * As written in the source text, the parents' guards first.
   */
  guards: string[];
  /**
   * Tables and components loaded on the way down count too.
   */
  sources: string[];
}

/** The same, with the built files that it needs besides the start. */
export interface BuiltScreen {
  path: string;
  guards: string[];
  files: string[];
}

/** The built scripts by their names, with the source files in each. */
export type BuiltFiles = Record<
  string,
  { isEntry: boolean; imports: string[]; inputs: Record<string, unknown> }
>;

export function findFiles(screens: Screen[], built: BuiltFiles): BuiltScreen[] {
  // Two sources may need the same built file, and the set keeps it once.
  return screens.map(({ path, guards, sources }) => ({
    path,
    guards,
    files: [...new Set(sources.flatMap(source => neededFiles(fileOf(source, built), built)))],
  }));
}

export function fileOf(source: string, files: Record<string, { inputs: Record<string, unknown> }>): string {
  // The source must be spelled as the build spells its inputs, and the first built file that holds
  // it wins.
  const file = Object.keys(files).find(name => files[name]!.inputs[source]);
  if (!file) throw new Error(`No built file holds ${source}, which the route table loads.`);
  return file;
}

/**
 * Reads the route table that a file exports. It reads the text, so it refuses whatever the text alone does not tell.
 */
export function readTable(file: string, parent: Screen = { path: '', guards: [], sources: [] }): Screen[] {
  // The last argument sets parent links, which getText() and getSourceFile() need later.
  const tree = ts.createSourceFile(file, readFileSync(file, 'utf8'), ts.ScriptTarget.Latest, true);
  const exported = tree.statements
    .filter(ts.isVariableStatement)
    .find(({ modifiers }) => modifiers?.some(({ kind }) => kind === ts.SyntaxKind.ExportKeyword));
  const table = exported?.declarationList.declarations[0]?.initializer;
  if (!table) throw new Error(`${file} exports no route table.`);
  return readRoutes(table, file, parent);
}

function readRoutes(list: ts.Expression, file: string, parent: Screen): Screen[] {
  expect(ts.isArrayLiteralExpression(list), list, 'Write the routes as a plain list');
  const screens = list.elements.flatMap(route => readRoute(route, file, parent));
  const paths = screens.map(({ path }) => path);
  // A repeat is found where an earlier index has the same path: in a, b, a the last has index 2
  // but is first found at 0.
  const twice = paths.find((path, index) => paths.indexOf(path) < index);
  // The test is against undefined, since an empty path is a valid one that can stand twice as
  // well.
  expect(twice === undefined, list, `/${twice} stands here twice`);
  return screens;
}

function readRoute(route: ts.Expression, file: string, parent: Screen): Screen[] {
  const isPlain = ts.isObjectLiteralExpression(route) && route.properties.every(ts.isPropertyAssignment);
  expect(isPlain, route, 'Write each route as a plain object, not by a function or a spread');
  const parts = new Map(
    route.properties.filter(ts.isPropertyAssignment).map(part => [part.name.getText(), part.initializer]),
  );
  const path = parts.get('path');
  expect(path && ts.isStringLiteralLike(path), path ?? route, "Write a route's path as a plain text");
  const guards = parts.get('canActivate');
  expect(!guards || ts.isArrayLiteralExpression(guards), guards!, "Write a route's guards as a plain list");

  const component = loadedFile(parts.get('loadComponent'), file);
  const childTable = loadedFile(parts.get('loadChildren'), file);
  const children = parts.get('children');
  // Empty parts drop out before joining: "rooms" and ":id" give "rooms/:id", while "rooms" and an
  // empty path stay "rooms".
  const own = {
    path: [parent.path, path.text].filter(Boolean).join('/'),
    guards: [...parent.guards, ...(guards?.elements ?? []).map(guard => guard.getText())],
    sources: [...parent.sources, component, childTable].filter(source => source !== undefined),
  };
  // Relative imports in the child table start from its own folder, so it goes on as the new file.
  if (childTable) return readTable(childTable, own);
  if (children) return readRoutes(children, file, own);
  // A route that loads nothing and has no children, such as a redirect, is no screen.
  return component ? [own] : [];
}

/** The source file that a `loadComponent` or `loadChildren` imports. */
function loadedFile(loader: ts.Expression | undefined, from: string): string | undefined {
  if (!loader) return undefined;
  const specifier = importedModule(loader);
  expect(specifier, loader, 'Import what a route loads right there, with import()');
  // "#app/rooms/page" becomes "client/src/app/rooms/page.ts"; other imports are resolved from the
  // importing file's folder.
  const path = specifier.startsWith('#app/')
    ? specifier.replace('#app/', 'client/src/app/')
    : join(dirname(from), specifier);
  const file = `${path}.ts`;
  expect(existsSync(file), loader, `There is no ${file}`);
  return file;
}

/** By the first `import()` in here. */
function importedModule(node: ts.Node): string | undefined {
  if (!ts.isCallExpression(node) || node.expression.kind !== ts.SyntaxKind.ImportKeyword) {
    // forEachChild stops at the first child that gives a result, so the import is found even
    // inside an arrow function or before a then().
    return ts.forEachChild(node, importedModule);
  }
  const [specifier] = node.arguments;
  return specifier && ts.isStringLiteralLike(specifier) ? specifier.text : undefined;
}

function expect(isRight: unknown, node: ts.Node, advice: string): asserts isRight {
  if (isRight) return;
  const tree = node.getSourceFile();
  // The compiler counts lines from 0, people from 1.
  const { line } = tree.getLineAndCharacterOfPosition(node.getStart());
  throw new Error(
    `${tree.fileName}:${line + 1}: ${advice}. The build reads this to know which files each screen needs.`,
  );
}
