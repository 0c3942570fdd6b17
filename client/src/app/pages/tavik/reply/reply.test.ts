import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import fc from 'fast-check';
import { expect, it, test, vi } from 'vitest';
import { AiText } from './ai-text';
import { AiTextSession } from './ai-text-session';
import { extractMath } from './extract-math';
import { highlightCode } from './highlight-code';
import { linkLabelHost, safeLinkTarget } from './link-target';
import { repairPartialMarkdown } from './repair-partial-markdown';
import { replyPlainText } from './reply-plain-text';
import type { AiBlock, AiInlineNode, BlockOf } from './reply-tree';
import { persianDigitsInText, textDirection } from './text-direction';

const blocksOf = (text: string, final = true) => new AiTextSession().update(text, final);
const nodesOf = (text: string): AiInlineNode[] => (blocksOf(text)[0] as BlockOf<'p'>).c;
const text = (v: string) => ({ t: 'text', v });

test.each([
  ['/planning?day=1', '/planning?day=1'],
  ['/PLANNING', '/PLANNING'],
  ['/admin', null],
  ['//evil.example/home', null],
  ['/home\\..', null],
  ['home', null],
  ['#part', null],
  ['java\u200Bscript:alert(1)', null],
  ['data:text/html,x', null],
  ['https://user:secret@example.org', null],
  ['ht\u200Btps://example.org', 'https://example.org/'],
  ['mailto:a@example.org', 'mailto:a@example.org'],
  ['mailto:nobody', null],
  ['mailto:%E0%A4%A@x', null],
  [`https://example.org/${'a'.repeat(2048)}`, null],
  [5, null],
])('the link target %s', (target, href) => {
  expect(safeLinkTarget(target)?.href ?? null).toBe(href);
});

test('a link that names another address shows where it leads', () => {
  const hostOf = (source: string) => (nodesOf(source)[0] as { host: string | null }).host;
  expect(hostOf('[www.bank.ir/login](https://evil.example/x)')).toBe('evil.example');
  expect(hostOf('[HTTPS://Example.org](https://www.example.org)')).toBeNull();
  expect(hostOf('[اینجا](https://example.org)')).toBeNull();
  expect(linkLabelHost('نمونه example.org')).toBeNull();
});

test('nothing of a reply becomes markup or a picture', () => {
  expect(nodesOf('a <img src=x onerror=alert(1)> b').map(node => node.t)).toEqual(['text', 'text', 'text']);
  expect(nodesOf('[x](javascript:alert(1))')).toEqual([text('x')]);
  expect(nodesOf('![نقشه](https://example.org/a.png)')).toMatchObject([{ t: 'link', c: [text('نقشه')] }]);
  expect(nodesOf('![](data:image/png;base64,AAAA)')).toEqual([text('تصویر')]);
});

test.each([
  ['انرژی $E=mc^2$ است', 'انرژی \uE0000\uE001 است', ['E=mc^2']],
  ['قیمت $5 و $6 است', 'قیمت $5 و $6 است', []],
  ['\\$x$ و $ x$', '\\$x$ و $ x$', []],
  ['`$a$` و ``$b` $c$``', '`$a$` و ``$b` $c$``', []],
  ['```\n$a$\n```\n$b$', '```\n$a$\n```\n\uE0000\uE001', ['b']],
  ['\\(a\nb\\) \\[c\\] $$d$$', '\uE0000\uE001 \uE0001\uE001 \uE0002\uE001', ['a\nb', 'c', 'd']],
  ['$$  $$', '  ', []],
  ['\\[ x', '\\[ x', []],
])('lifts the formulas out of %j', (source, rest, formulas) => {
  const { text: output, pieces } = extractMath(source, true);
  expect([output, pieces.map(({ tex }) => tex)]).toEqual([rest, formulas]);
});

test('what only looks like a formula comes back where text is shown as it was written', () => {
  expect(blocksOf('متن:\n\n    export PATH=$HOME/bin:$PATH\n')[1]).toMatchObject({
    t: 'code',
    code: 'export PATH=$HOME/bin:$PATH',
  });
  expect(nodesOf('[x](https://example.org/?a=$b$)')).toMatchObject([{ href: 'https://example.org/?a=$b$' }]);
  expect(nodesOf('![$a$](/home)')).toMatchObject([{ c: [text('$a$')] }]);
  expect(JSON.stringify(blocksOf('<b title="$x$">'))).toContain('$x$');
});

test('while it is written, a reply hides what is not complete yet', () => {
  const plain = (source: string) => {
    const [block] = blocksOf(source, false);
    return block && 'c' in block ? block.c : (block?.t ?? null);
  };
  expect(plain('سلام **دنیا')).toEqual([text('سلام '), { t: 'strong', c: [text('دنیا')] }]);
  expect(plain('ببین [اینجا](https://exa')).toEqual([text('ببین اینجا')]);
  expect(plain('جرم $m')).toEqual([text('جرم ')]);
  expect(plain('| نام | نمره |')).toBeNull();
  expect(plain('| نام | نمره |\n|---|---|')).toBe('table');
  expect(blocksOf('```js\nlet a', false)).toMatchObject([{ t: 'code', closed: false }]);
  expect(blocksOf('```js\nlet a\n```', false)).toMatchObject([{ t: 'code', closed: true }]);
  expect(repairPartialMarkdown('یک\n- ')).toBe('یک\n');
  expect(repairPartialMarkdown('یک *')).toBe('یک ');
  expect(repairPartialMarkdown('`کد')).toBe('`کد`');
});

test('blocks that stay the same stay the same objects, and the end equals a conversion at once', () => {
  const reply =
    'یک\n\n- دو\n- سه $a$\n\n| a | b |\n|---|---|\n| 1 | **2** |\n\n```py\nx = 1\n\ny\n```\n\n> پایان';
  const session = new AiTextSession();
  let before: AiBlock[] = [];
  for (let end = 1; end <= reply.length; end++) {
    const blocks = session.update(reply.slice(0, end), false);
    expect(blocks.slice(0, before.length - 1)).toEqual(before.slice(0, -1));
    for (const [i, block] of before.slice(0, -1).entries()) expect(blocks[i]).toBe(block);
    before = blocks;
  }
  const done = session.update(reply, true);
  expect(done).toEqual(blocksOf(reply));
  expect(done[0]).toBe(before[0]);
});

test('keeps within its limits', () => {
  const row = (cells: number) => `|${' a |'.repeat(cells)}`;
  const table = [row(15), `|${'---|'.repeat(15)}`, ...Array.from({ length: 300 }, () => row(15))].join('\n');
  const [{ head, rows }] = blocksOf(table) as [BlockOf<'table'>];
  expect([head.length, rows.length, rows[0]!.length]).toEqual([12, 200, 12]);
  expect(nodesOf('*a* '.repeat(500))).toHaveLength(1);
  expect(JSON.stringify(blocksOf('> '.repeat(8) + 'ته'))).toContain('"v":"> ته"');
  expect(blocksOf('0. a')).toMatchObject([{ start: 0 }]);
  expect(blocksOf('100000. a')).toMatchObject([{ start: 1 }]);
});

test.each(['>'.repeat(1500), '- '.repeat(1000), '['.repeat(5000), '$a'.repeat(20_000), '**a_'.repeat(3000)])(
  'survives %.20s…',
  source => {
    for (const final of [true, false]) expect(blocksOf(source, final).length).toBeGreaterThanOrEqual(0);
    expect(blocksOf(source).length).toBeGreaterThan(0);
  },
);

it('tells directions and digits apart', () => {
  expect(['', '123 %', 'Angular یک', 'یک Angular'].map(textDirection)).toEqual(['rtl', 'rtl', 'ltr', 'rtl']);
  expect(persianDigitsInText('سال 1404 با 3.5% و H2O')).toBe('سال ۱۴۰۴ با ۳.۵% و H2O');
});

test('a reply is copied as plain lines', () => {
  expect(
    replyPlainText('# عنوان\n\n3. یک $x^2$\n   - دو\n4. [سه](/home)\n\n| a | b |\n|---|---|\n| 1 | 2 |'),
  ).toBe('عنوان\n3. یک x^2\n  - دو\n4. سه\na\tb\n1\t2');
});

test('highlights code in the languages it knows, whose grammars build on each other', async () => {
  const runs = await highlightCode('const a = "b"; // c', 'javascript');
  expect(runs!.map(({ text: part }) => part).join('')).toBe('const a = "b"; // c');
  expect(runs).toContainEqual({ text: 'const', kind: 'keyword' });
  expect(runs).toContainEqual({ text: '// c', kind: 'comment' });
  expect(await highlightCode('class A {};', 'cpp')).toContainEqual({ text: 'class', kind: 'keyword' });
  expect(await highlightCode('fn main() {}', 'rust')).toBeNull();
  expect(await highlightCode('\n'.repeat(500), 'javascript')).toBeNull();
});

it('a task shows its box, in a numbered list as well, and no number beside it', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const view = TestBed.createComponent(AiText);
  view.componentRef.setInput('text', '3. یک\n4. [x] دو\n\nپس\n\n- سه\n- [ ] چهار');
  await view.whenStable();
  const items = [...(view.nativeElement as HTMLElement).querySelectorAll('li')];
  expect(items.map(item => item.dataset['marker'] ?? null)).toEqual(['۳.', null, '•', null]);
  expect(items.map(item => item.querySelector('.box') !== null)).toEqual([false, true, false, true]);
});

const hostile = [
  ...[
    '<script>alert(1)</script>',
    '<img src=https://evil.example/a onerror=alert(1)>',
    '<iframe src=//evil.example>',
  ],
  ...[
    '[a](javascript:alert(1))',
    '![a](https://evil.example/b.png)',
    '[a]: https://evil.example',
    '<https://e.example>',
  ],
  ...[
    '$\\href{javascript:alert(1)}{x}$',
    '$$\\includegraphics{https://evil.example/a}$$',
    '$\\htmlClass{a}{b}$',
  ],
  ...[
    '**',
    '*',
    '~~',
    '`',
    '```',
    '\n',
    '\n\n',
    '> ',
    '- ',
    '1. ',
    '|a|b|\n|-|-|\n|',
    '\\',
    '$',
    '\uE0000\uE001',
    '"\'>',
  ],
  ...['سلام', ' a ', '&lt;', '&#x6A;avascript:', '- [x] ', '# ', '---'],
];

test('whatever a reply holds, it runs no script, loads nothing from outside and leads nowhere unsafe', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const view = TestBed.createComponent(AiText);
  const element = view.nativeElement as HTMLElement;
  view.componentRef.setInput('text', '$x$');
  await vi.waitFor(() => expect(element.querySelector('.katex')).not.toBeNull()); // formulas are typeset from now on
  const replies = fc.array(fc.constantFrom(...hostile), { minLength: 1, maxLength: 14 });
  await fc.assert(
    fc.asyncProperty(replies, fc.boolean(), async (parts, partial) => {
      view.componentRef.setInput('text', parts.join(''));
      view.componentRef.setInput('partial', partial);
      await view.whenStable();
      expect(element.querySelector('script, img, iframe, object, embed, style, link, form')).toBeNull();
      for (const { name, value } of [...element.querySelectorAll(':not(use)')].flatMap(each => [
        ...each.attributes,
      ])) {
        expect(name).not.toMatch(/^on|^src/);
        if (name === 'href') expect(value).toMatch(/^(https?:|mailto:|\/\w)/);
        if (name === 'style') expect(value).not.toContain('url(');
      }
    }),
  );
});
