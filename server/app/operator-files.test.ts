/*
 * Checks over HTTP what an operator can add to a server: files laid into the data folder, and the
 * picture of a trust seal named in `operator.json`. Each test starts its own server.
 */
import { expect, onTestFinished, test } from 'vitest';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startServer } from '../test/server';

/** A server with a built client, whose operator shows the seal of a registry. */
async function startWithClient() {
  const folder = mkdtempSync(join(tmpdir(), 'test-client-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Just the origin of this address is expected in the policy, without path and query.
  const seal = { image: 'https://seal.example/logo.aspx?id=1' };
  writeFileSync(join(folder, 'index.html'), 'the app');
  writeFileSync(join(folder, 'operator.json'), JSON.stringify({ trust: { seal } }));
  return startServer(undefined, undefined, false, {}, folder);
}

test('serves the papers and downloads that the operator has laid there, and no page in place of a missing one', async () => {
  const { address, dataFolder } = await startWithClient();
  // The server made this folder when it started, and finds the file without a restart.
  writeFileSync(join(dataFolder, 'document/certificate.pdf'), '%PDF-1.4');
  const paper = await fetch(`${address}/document/certificate.pdf`);
  expect([paper.status, paper.headers.get('content-type')]).toEqual([200, 'application/pdf']);
  // The app's page would answer with 200, so any status from 400 shows that it did not step in.
  // `%2f` keeps `fetch` from resolving the `..` itself, so the server gets to see it.
  for (const path of [
    '/document/other.pdf',
    '/document/other',
    '/document/',
    '/downloads/ketavo.apk',
    '/document/..%2ftoken-secret',
  ]) {
    expect((await fetch(address + path)).status, path).toBeGreaterThanOrEqual(400);
  }
});

test('pages may show the picture of the operator’s trust seal, and from nowhere else', async () => {
  const { address } = await startWithClient();
  const { headers } = await fetch(`${address}/schools`);
  const policy = headers.get('content-security-policy')!.split(';');
  expect(policy.find(part => part.startsWith('img-src'))).toBe(
    "img-src 'self' data: blob: https://seal.example",
  );
});
