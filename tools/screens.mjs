/*
 * Works out from the source of the route table which built files each screen needs. First
 * readTable walks the syntax tree, following nested tables into their own files and handing path,
 * guards and sources down from parent to child. Then findFiles looks up those sources among the
 * inputs of the build and adds what the built files import. What the reader can't follow ends in
 * an error that names the file and line.
 */
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import ts from 'typescript';
import { neededFiles } from './fetch-first.mjs';

/**
 * What each address needs besides the start, by the list of built files: `{ path, guards, files }` in the order
 * of the route table.
 */
export function findFiles(screens, built) {
  const fileOf = source => {
    const file = Object.keys(built).find(name => built[name].inputs[source]);
    if (!file) throw new Error(`No built file holds ${source}, which the route table loads.`);
    return file;
  };
  // Sources often share chunks, so the set keeps each file once per screen.
  const filesFor = sources => [...new Set(sources.flatMap(source => neededFiles(fileOf(source), built)))];
  return screens.map(({ path, guards, sources }) => ({ path, guards, files: filesFor(sources) }));
}

/**
 * Reads the route table that a file exports: `{ path, guards, sources }` of each screen, with the source files
 * that it loads. It reads the text, so it refuses whatever the text alone does not tell.
 */
export function readTable(file, parent = { path: '', guards: [], sources: [] }) {
  // The last argument links each node to its parent; getText and getSourceFile further down climb
  // these links.
  const tree = ts.createSourceFile(file, readFileSync(file, 'utf8'), ts.ScriptTarget.Latest, true);
  const exported = tree.statements.find(
    statement =>
      ts.isVariableStatement(statement) &&
      statement.modifiers?.some(({ kind }) => kind === ts.SyntaxKind.ExportKeyword),
  );
  if (!exported) throw new Error(`${file} exports no route table.`);
  return readRoutes(exported.declarationList.declarations[0].initializer, file, parent);
}

function readRoutes(list, file, parent) {
  expect(ts.isArrayLiteralExpression(list), list, 'Write the routes as a plain list');
  const screens = list.elements.flatMap(route => readRoute(route, file, parent));
  // Nested routes are already flattened here with their full paths, so a clash between a child and
  // a route beside its parent is found too. Comparing with undefined lets a doubled empty path
  // count as well.
  const paths = screens.map(({ path }) => path);
  const twice = paths.find((path, index) => paths.indexOf(path) < index);
  expect(twice === undefined, list, `/${twice} stands here twice`);
  return screens;
}

function readRoute(route, file, parent) {
  expect(
    ts.isObjectLiteralExpression(route) && route.properties.every(ts.isPropertyAssignment),
    route,
    'Write each route as a plain object, not by a function or a spread',
  );
  const part = name => route.properties.find(property => property.name.text === name)?.initializer;
  const path = part('path');
  expect(path && ts.isStringLiteralLike(path), path ?? route, "Write a route's path as a plain text");
  const guards = part('canActivate');
  expect(!guards || ts.isArrayLiteralExpression(guards), guards, "Write a route's guards as a plain list");

  const component = loadedFile(part('loadComponent'), file);
  const children = loadedFile(part('loadChildren'), file);
  // An empty path adds no slash: under "auth", "login" gives "auth/login" and "" gives "auth". A
  // nested table is itself a source, since it must load before its screens can.
  const own = {
    path: [parent.path, path.text].filter(Boolean).join('/'),
    guards: [...parent.guards, ...(guards?.elements ?? []).map(guard => guard.getText())],
    sources: [...parent.sources, component, children].filter(Boolean),
  };
  // A route with children gives no screen of its own; its component reaches them through their
  // sources. One that loads nothing, such as a redirect, gives none.
  if (children) return readTable(children, own);
  if (part('children')) return readRoutes(part('children'), file, own);
  return component ? [own] : [];
}

/** The source file that a `loadComponent` or `loadChildren` imports. */
function loadedFile(loader, from) {
  if (!loader) return undefined;
  const call = find(loader, node => node.expression?.kind === ts.SyntaxKind.ImportKeyword);
  expect(call, loader, 'Import what a route loads right there, with import()');
  const specifier = call.arguments[0].text;
  // Both forms end as paths from the project's root, which is how fileOf looks them up:
  // "#app/home" becomes client/src/app/home.ts.
  const path = specifier.startsWith('#app/')
    ? specifier.replace('#app/', 'client/src/app/')
    : join(dirname(from), specifier);
  const file = `${path}.ts`;
  expect(existsSync(file), call, `There is no ${file}`);
  return file;
}

/**
 * Goes depth first and stops at the first match, as forEachChild returns the first truthy result.
 */
function find(node, matches) {
  return matches(node) ? node : ts.forEachChild(node, child => find(child, matches));
}

function expect(isRight, node, advice) {
  if (isRight) return;
  const tree = node.getSourceFile();
  // TypeScript counts lines from 0, editors from 1.
  const { line } = tree.getLineAndCharacterOfPosition(node.getStart());
  throw new Error(
    `${tree.fileName}:${line + 1}: ${advice}. The build reads this to know which files each screen needs.`,
  );
}
