/*
 * Runs the bundler on a tiny app written to a temporary folder, then loads the rebuilt main file
 * in this process and opens screens through it. Stubs for `document` and `fetch` stand in for the
 * browser: the second reads from the folder, notes each request and fails for whatever `lost`
 * holds. Screens that were opened stay loaded from one test to the next, so what is fetched
 * depends on what ran before. The last test needs none of this and calls `groupFiles` with sizes
 * of its own.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { bundle } from './bundle';
import { groupFiles, type Outputs } from './groups';
import { type BuiltScreen, findFiles } from './screens';

/**
 * Makes the form's file by far the largest shared one, so that size can matter in the grouping.
 */
const long = 'ن'.repeat(9000);

/** As Angular's build leaves them: whatever several screens share is a file of its own. */
const files: Record<string, string> = {
  'main-AAAAAAAA.js': `const app = 'کتاوو'; const screens = {
    login: () => import('./login-AAAAAAAA.js'),
    register: () => import('./register-AAAAAAAA.js'),
    home: () => import('./home-AAAAAAAA.js'),
  };
  globalThis.openScreen = async name => app + (await screens[name]()).text;`,
  'login-AAAAAAAA.js': `import { Form } from './chunk-FORM0000.js'; export const text = new Form().text;`,
  'register-AAAAAAAA.js': `import { CodeForm } from './chunk-CODEFORM.js'; export const text = new CodeForm().text;`,
  'home-AAAAAAAA.js': `import { button } from './chunk-BUTTON00.js'; export const text = button;`,
  'chunk-BUTTON00.js': `export const button = ' [ok]';`,
  'chunk-FORM0000.js': `import { button } from './chunk-BUTTON00.js';
    export class Form { text = button; rules = '${long}'; }`,
  'chunk-CODEFORM.js': `import { Form } from './chunk-FORM0000.js';
    export class CodeForm extends Form { text = this.text + ' code'; }`,
};
/**
 * Derived from the code above, so names, sizes and imports can't drift apart from it.
 * `login-AAAAAAAA.js` gets the entry point and input `login.ts` and one `import-statement` of
 * `chunk-FORM0000.js`; the main file gets three `dynamic-import`s.
 */
const outputs: Outputs = Object.fromEntries(
  Object.entries(files).map(([name, code]) => {
    const source = `${name.split('-')[0]}.ts`;
    const imports = [...code.matchAll(/(from |import\()'.\/(.*?)'/g)].map(([, how, path]) => ({
      path: path!,
      kind: how === 'from ' ? 'import-statement' : 'dynamic-import',
    }));
    // Shared files are no entry points, and `bundle` adds imports of a group's files only to entry
    // points.
    const entryPoint = source === 'chunk.ts' ? undefined : source;
    return [name, { bytes: code.length, entryPoint, inputs: { [source]: {} }, imports }];
  }),
);
/**
 * The `sources` must equal the input names made above, as they tie a screen to its built files.
 * Only `home` has a guard.
 */
const table = [
  { path: 'login', guards: [], sources: ['login.ts'] },
  { path: 'register', guards: [], sources: ['register.ts'] },
  { path: 'home', guards: ['authGuard'], sources: ['home.ts'] },
];

const folder = mkdtempSync(join(tmpdir(), 'bundle-'));
const fetched: string[] = [];
let lost: string[] = [];
let screens: BuiltScreen[];
let openScreen: (name: string) => Promise<string>;

// The order matters: `bundle` reads the page and the files from disk, and the stubs must be there
// before the main file is imported, because its code may use them from then on.
beforeAll(async () => {
  for (const [name, code] of Object.entries(files)) writeFileSync(join(folder, name), code);
  writeFileSync(join(folder, 'package.json'), '{ "type": "module" }');
  writeFileSync(join(folder, 'index.html'), '<script src="main-AAAAAAAA.js" type="module"></script>');
  screens = findFiles(table, await bundle(folder, outputs, table));

  vi.stubGlobal('document', { querySelectorAll: () => [] });
  vi.stubGlobal('fetch', async (file: string) => {
    // Noted before it may fail, so lost requests count, too.
    fetched.push(file);
    if (lost.includes(file)) throw new TypeError('Failed to fetch');
    return new Response(readFileSync(join(folder, file)));
  });
  // The page named the old main file; `bundle` has put the new name there, hash included.
  const [, main] = /src="(.*?)"/.exec(readFileSync(join(folder, 'index.html'), 'utf8'))!;
  await import(pathToFileURL(join(folder, main!)).href);
  ({ openScreen } = globalThis as unknown as { openScreen: typeof openScreen });
});
afterAll(() => {
  vi.unstubAllGlobals();
  rmSync(folder, { recursive: true });
});

const filesOf = (path: string) => screens.find(screen => screen.path === path)!.files;

// The button is part of no screen's list, since all three need it. `others` is there to fail the
// comparison if a third file turns up, and `form` must be the very same file for both screens.
test('what all screens share comes with the start, and what some share is one file', () => {
  expect(filesOf('home')).toEqual([expect.stringMatching(/^home-/)]);
  const [login, form, ...others] = filesOf('login');
  expect([login, form, ...others]).toEqual([
    expect.stringMatching(/^login-/),
    expect.stringMatching(/^chunk-/),
  ]);
  expect(filesOf('register')).toEqual([expect.stringMatching(/^register-/), form]);
});

// With two files, the first round loses both and the error names the first; the second loses only
// the other one. Then `lost` is empty, and the same call succeeds in spite of the earlier
// failures.
test('a screen opens once all its files have come, however many were lost before', async () => {
  for (lost = filesOf('register'); lost.length; lost = lost.slice(1)) {
    await expect(openScreen('register')).rejects.toThrow(`The module ${lost[0]} did not come.`);
  }
  expect(await openScreen('register')).toBe('کتاوو [ok] code');
});

test('a screen fetches only what is not there yet', async () => {
  // Opened here as well, so that the shared form is loaded even if this test runs alone.
  await openScreen('register');
  fetched.length = 0;
  expect(await openScreen('login')).toBe('کتاوو [ok]');
  expect(fetched).toEqual([expect.stringMatching(/^login-/)]);
});

test('visitors load the same however many screens there are for users', () => {
  const file = (bytes: number, entryPoint?: string, ...imports: string[]) => ({
    bytes,
    entryPoint,
    inputs: entryPoint ? { [entryPoint]: {} } : {},
    imports: imports.map(path => ({ path, kind: 'import-statement' })),
  });
  const outputs = {
    'main-A.js': file(100_000, 'main.ts'),
    'login-A.js': file(1000, 'login.ts', 'chunk-A.js'),
    'register-A.js': file(1000, 'register.ts'),
    'home-A.js': file(1000, 'home.ts', 'chunk-A.js'),
    'chunk-A.js': file(9000),
  };
  // The copies keep the guard and source of `home`, so 22 of 23 screens need `chunk-A.js`. Still
  // it must stay out of the main file's group, because `register`, open to visitors, does without
  // it.
  const more = Array.from({ length: 20 }, (_, number) => ({ ...table[2]!, path: `screen-${number}` }));
  expect(groupFiles(outputs, [...table, ...more])).toEqual([['main-A.js'], ['chunk-A.js']]);
});
