import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import ts from 'typescript';
import { neededFiles } from './fetch-first.mjs';

/**
 * What each address needs besides the start, by the list of built files: `{ path, guards, files }` in the order
 * of the route table.
 */
export function findFiles(screens, built) {
  const fileOf = source => Object.keys(built).find(name => built[name].inputs[source]);
  const filesFor = sources => [...new Set(sources.flatMap(source => neededFiles(fileOf(source), built)))];
  return screens.map(({ path, guards, sources }) => ({ path, guards, files: filesFor(sources) }));
}

/** Reads a route table: `{ path, guards, sources }` of each screen, with the source files that it loads. */
export function readTable(file, parent = { path: '', guards: [], sources: [] }) {
  const tree = ts.createSourceFile(file, readFileSync(file, 'utf8'), ts.ScriptTarget.Latest);
  const statement = tree.statements.find(({ modifiers }) =>
    modifiers?.some(({ kind }) => kind === ts.SyntaxKind.ExportKeyword),
  );
  const table = statement.declarationList.declarations[0];
  return table.initializer.elements.flatMap(route => readRoute(route, file, tree, parent));
}

function readRoute(route, file, tree, parent) {
  if (!ts.isObjectLiteralExpression(route)) return []; // made by a function; its screen is fetched a little later
  const part = name => route.properties.find(property => property.name.text === name)?.initializer;
  const loaded = name => {
    const call =
      part(name) && find(part(name), node => node.expression?.kind === ts.SyntaxKind.ImportKeyword);
    return call && resolve(file, call.arguments[0].text);
  };
  const component = loaded('loadComponent');
  const children = loaded('loadChildren');
  const own = {
    path: [parent.path, part('path')?.text].filter(Boolean).join('/'),
    guards: [...parent.guards, ...(part('canActivate')?.elements ?? []).map(guard => guard.getText(tree))],
    sources: [...parent.sources, component, children].filter(Boolean),
  };
  if (children) return readTable(children, own);
  if (part('children')) return part('children').elements.flatMap(child => readRoute(child, file, tree, own));
  return component ? [own] : [];
}

function resolve(from, specifier) {
  const path = join(dirname(from), specifier);
  return [`${path}.ts`, join(path, 'index.ts')].find(existsSync);
}

function find(node, matches) {
  return matches(node) ? node : ts.forEachChild(node, child => find(child, matches));
}
