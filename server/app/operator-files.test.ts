import { expect, test } from 'vitest';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { startServer } from '../test/server';

test('serves the papers and downloads that the operator has laid there, and no page in place of a missing one', async () => {
  const { address, dataFolder } = await startServer();
  writeFileSync(join(dataFolder, 'document/certificate.pdf'), '%PDF-1.4');
  const paper = await fetch(`${address}/document/certificate.pdf`);
  expect([paper.status, paper.headers.get('content-type')]).toEqual([200, 'application/pdf']);
  for (const path of [
    '/document/other.pdf',
    '/document/',
    '/downloads/ketavo.apk',
    '/document/..%2ftoken-secret',
  ]) {
    expect((await fetch(address + path)).status, path).toBeGreaterThanOrEqual(400);
  }
});
