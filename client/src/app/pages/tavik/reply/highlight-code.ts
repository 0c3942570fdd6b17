/*
 * Splits code into flat runs of text, each with one of a few kinds or none. A request first has to
 * pass the limits on language and size, then waits for the highlighter core and after that for the
 * grammar, and finally has its nested tokens flattened. The core must come first, because the
 * grammars add themselves to the global object that it is stored in. Both are loaded on first use
 * and shared by later calls.
 */
import type { Token, TokenStream } from 'prismjs';

/** A stretch of code of one kind; null for what is nothing special. */
export interface CodeRun {
  text: string;
  kind: string | null;
}

const LONGEST_CODE = 20_000;
const MAX_LINES = 500;

/**
 * Turned around for lookup, so that "prolog" leads to "comment". A token type that is not listed
 * takes the kind of the token around it.
 */
const kinds = new Map(
  Object.entries({
    comment: ['comment', 'prolog', 'doctype', 'cdata'],
    string: ['string', 'char', 'attr-value', 'template-string', 'regex', 'url', 'triple-quoted-string'],
    number: ['number', 'boolean', 'constant', 'symbol'],
    keyword: ['keyword', 'atom', 'important', 'selector'],
    fn: ['function', 'class-name', 'builtin'],
    tag: ['tag', 'attr-name', 'property'],
    punct: ['operator', 'punctuation', 'entity'],
    var: ['variable'],
  }).flatMap(([kind, types]) => types.map(type => [type, kind] as const)),
);

/** The core brings the others along. */
const builtIn = new Set(['javascript', 'markup', 'css', 'clike']);
const loaders: Record<string, () => Promise<unknown>> = {
  typescript: () => import('prismjs/components/prism-typescript'),
  python: () => import('prismjs/components/prism-python'),
  java: () => import('prismjs/components/prism-java'),
  c: () => import('prismjs/components/prism-c'),
  // It extends C.
  cpp: () => loadGrammar('c').then(() => import('prismjs/components/prism-cpp')),
  csharp: () => import('prismjs/components/prism-csharp'),
  sql: () => import('prismjs/components/prism-sql'),
  bash: () => import('prismjs/components/prism-bash'),
  json: () => import('prismjs/components/prism-json'),
  yaml: () => import('prismjs/components/prism-yaml'),
};

type Highlighter = typeof import('prismjs');
let core: Promise<Highlighter> | undefined;
const grammars = new Map<string, Promise<unknown>>();

function loadHighlighter(): Promise<Highlighter> {
  // The promise is kept rather than its result, so calls that overlap share one import.
  core ??= (async () => {
    // Or it would search the whole page for code.
    const page = globalThis as { Prism?: unknown };
    // This has to stand before the import, since the highlighter reads these settings while its
    // module runs.
    page.Prism = { manual: true, disableWorkerMessageHandler: true };
    const loaded = (await import('prismjs')) as Highlighter & { default?: Highlighter };
    // Depending on how the module is bundled, the highlighter is its default export or the module
    // itself.
    const highlighter = loaded.default ?? loaded;
    page.Prism = highlighter; // where the grammars look for it
    return highlighter;
  })();
  return core;
}

function loadGrammar(language: string): Promise<unknown> {
  if (builtIn.has(language)) return Promise.resolve();
  let grammar = grammars.get(language);
  if (!grammar) {
    // A loader exists here, because highlightCode turns away languages that have none.
    grammar = loaders[language]!();
    grammars.set(language, grammar);
    grammar.catch(() => grammars.delete(language)); // the next code in this language tries again
  }
  return grammar;
}

/** Null where code can only be shown plain: in an unknown language, too long, or without a network. */
export async function highlightCode(code: string, language: string | null): Promise<CodeRun[] | null> {
  // An own-property test, as a name like "constructor" would otherwise be found on the object's
  // prototype.
  if (!language || !(builtIn.has(language) || Object.hasOwn(loaders, language))) return null;
  if (code.length > LONGEST_CODE || code.split('\n').length > MAX_LINES) return null;
  try {
    const highlighter = await loadHighlighter();
    await loadGrammar(language);
    const grammar = highlighter.languages[language];
    return grammar ? flatten(highlighter.tokenize(code, grammar), null, []) : null;
  } catch {
    return null;
  }
}

function flatten(tree: TokenStream, kind: string | null, runs: CodeRun[]): CodeRun[] {
  if (typeof tree === 'string') {
    const last = runs.at(-1);
    // Neighbours of the same kind are joined, which keeps the number of runs low.
    if (last?.kind === kind) last.text += tree;
    else runs.push({ text: tree, kind });
  } else if (Array.isArray(tree)) {
    for (const part of tree) flatten(part, kind, runs);
  } else flatten(tree.content, kindOf(tree) ?? kind, runs);
  return runs;
}

function kindOf({ type, alias }: Token): string | undefined {
  // No alias, a single one or a list of them all end in one flat list. The type stands first, so
  // its kind wins over that of an alias.
  const names = [type, ...[alias ?? []].flat()];
  return names.map(name => kinds.get(name)).find(Boolean);
}
