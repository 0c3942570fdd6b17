/*
 * Asks a running server over HTTP for links to the client, and checks the title, picture and
 * canonical address in the page that comes back. Further checks compare HEAD with GET and ask
 * again with a known tag. Each test case starts its own server on a small client folder.
 */
import { expect, onTestFinished, test } from 'vitest';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startServer } from '../test/server';

/**
 * Must be called within a running test, since `onTestFinished` ties the removal of the folder to
 * that test.
 */
async function startWithClient() {
  const folder = mkdtempSync(join(tmpdir(), 'test-client-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'index.html'), '<html><head><title>کتاوو</title></head>the app</html>');
  writeFileSync(join(folder, 'operator.json'), JSON.stringify({ trust: { seal: { image: '' } } }));
  const { address } = await startServer(
    undefined,
    undefined,
    false,
    { webUrl: 'https://app.example' },
    folder,
  );
  return address;
}

// Titles are compared by their beginning. The `<` in the last row belongs to the closing tag, so a
// longer title would fail there. Rows without `canonical` expect no such link at all: personal
// links and unknown pages have no address in their preview.
test.each([
  { path: '/', title: 'کتاوو | سیستم‌عامل یادگیری تو', picture: 'app', canonical: '/' },
  { path: '/schools/?from=x', title: 'کتاوو برای مدارس', picture: 'app', canonical: '/schools' },
  { path: '/terms', title: 'قوانین و مقررات | کتاوو', picture: 'app', canonical: '/terms' },
  { path: '/u/sara.k', title: 'پروفایل | کتاوو', picture: 'profile' },
  { path: '/i/ABCD', title: 'به کتاوو دعوت شده‌ای', picture: 'invitation' },
  { path: '/r/ABCD', title: 'دعوت به اتاق مطالعه', picture: 'room' },
  { path: '/calendar', title: 'کتاوو<', picture: 'app' },
])(
  'whoever only sees the link $path is told what it leads to',
  async ({ path, title, picture, canonical }) => {
    const { hostname, port } = new URL(await startWithClient());
    // A browser would write the address properly, others need not.
    const page = await new Promise<string>(done => {
      request({ hostname, port, path }, reply => {
        let text = '';
        reply.setEncoding('utf8').on('data', part => (text += part));
        reply.on('end', () => done(text));
      }).end();
    });
    expect(page).toContain(`<title>${title}`);
    expect(page).toContain(`<meta property="og:image" content="https://app.example/links/${picture}.png">`);
    // With the `g` flag this gives the addresses of all canonical links, so a second one would
    // fail too, and null if there is none.
    const links = page.match(/(?<=<link rel="canonical" href=").*?(?=">)/g);
    expect(links).toEqual(canonical ? [`https://app.example${canonical}`] : null);
  },
);

test('HEAD is answered as GET, and a page that is known already is not sent again', async () => {
  const address = await startWithClient();
  // `/calendar` is no file in the folder and still gets the page, while a missing picture and an
  // unknown API path get a refusal in JSON.
  for (const [path, status, type] of [
    ['/', 200, 'text/html'],
    ['/calendar', 200, 'text/html'],
    ['/operator.json', 200, 'application/json'],
    ['/missing.png', 404, 'application/json'],
    ['/api/v1/none', 404, 'application/json'],
  ] as const) {
    const [get, head] = [await fetch(address + path), await fetch(address + path, { method: 'HEAD' })];
    expect([get.status, head.status], path).toEqual([status, status]);
    for (const { headers } of [get, head]) expect(headers.get('content-type'), path).toContain(type);
    expect(await head.text()).toBe('');
  }
  // The tag of the first reply goes back with the second request, and as the page is still the
  // same, 304 comes without it.
  const tag = (await fetch(address)).headers.get('etag')!;
  expect((await fetch(address, { headers: { 'if-none-match': tag } })).status).toBe(304);
});
