/*
 * Tests how servers keep the files of earlier client builds. Small made-up builds are written to
 * one client folder, each in place of the last, while the data folder stays the same from one
 * server to the next. What outlives a build therefore has to come from the data folder.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createDatabase, startServer } from '../test/server';

const DAY = 86_400_000;

function newFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'test-client-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** Takes the place of whatever build lies there. */
function build(folder: string, buildId: string) {
  rmSync(folder, { recursive: true });
  mkdirSync(join(folder, 'media'), { recursive: true });
  writeFileSync(join(folder, 'index.html'), `<title></title>build ${buildId}`);
  writeFileSync(join(folder, 'version.json'), JSON.stringify({ buildId }));
  // The build's letter is part of the name, so files of two builds can lie side by side.
  writeFileSync(join(folder, `room-${buildId}2345678.js`), `room of ${buildId}`);
  writeFileSync(join(folder, `media/font-${buildId}2345678.woff2`), `font of ${buildId}`);
}

test('pages of an earlier build go on finding their files, and a running server does not change', async () => {
  const [database, client, dataFolder] = [await createDatabase(), newFolder(), newFolder()];
  const start = () => startServer(database, undefined, false, { dataFolder }, client);
  const read = async (address: string, path: string) => {
    const reply = await fetch(address + path);
    return reply.ok ? reply.text() : reply.status;
  };

  build(client, 'a');
  const earlier = await start();
  build(client, 'b');
  // The folder already holds build b, yet this server goes on with the page it started with.
  expect(await read(earlier.address, '/')).toContain('build a');
  const next = await start();
  expect(await read(next.address, '/')).toContain('build b');
  // The earlier server has to find b's files too, though they came after its start: a page from
  // the next server may send its requests here.
  for (const { address } of [earlier, next]) {
    for (const id of ['a', 'b']) {
      expect(await read(address, `/room-${id}2345678.js`)).toBe(`room of ${id}`);
      expect(await read(address, `/media/font-${id}2345678.woff2`)).toBe(`font of ${id}`);
    }
    // A missing script must give 404 and not the start page.
    expect(await read(address, '/room-c2345678.js')).toBe(404);
  }
  const reply = await fetch(`${next.address}/room-a2345678.js`);
  expect(reply.headers.get('cache-control')).toContain('immutable');
});

test('builds are dropped four weeks after another took their place', async () => {
  const [database, client, dataFolder] = [await createDatabase(), newFolder(), newFolder()];
  const kept = join(dataFolder, 'builds');
  // A build's time ends when the next one starts: a was replaced 60 days ago and goes, b was
  // replaced 20 days ago and stays.
  for (const [id, daysAgo] of [
    ['a', 90],
    ['b', 60],
    ['c', 20],
  ] as const) {
    const startedAt = new Date(Date.now() - daysAgo * DAY);
    mkdirSync(join(kept, id), { recursive: true });
    // The time of the folder tells when its build started, so it is set after the folder is made.
    utimesSync(join(kept, id), startedAt, startedAt);
  }
  build(client, 'd');
  await startServer(database, undefined, false, { dataFolder }, client);
  expect(readdirSync(kept).sort()).toEqual(['b', 'c', 'd']); // b ran until 20 days ago
});
