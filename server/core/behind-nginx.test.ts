import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { freePort } from '../test/free-port';
import { createDatabase, startServer } from '../test/server';

const isInstalled = !spawnSync('nginx', ['-v']).error;

/** With the configuration that the documentation shows, but for the places of files, the ports and the certificate. */
async function startNginx(servers: string[]) {
  const folder = mkdtempSync(join(tmpdir(), 'nginx-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const port = await freePort();
  const shown = /```nginx\n(user .*?)```/s.exec(readFileSync('docs/running.md', 'utf8'))![1]!;
  const ports = servers.map(address => new URL(address).port);
  const temporary = ['client_body', 'proxy', 'fastcgi', 'uwsgi', 'scgi'].map(
    name => `${name}_temp_path ${folder}/${name};`,
  );
  const config = shown
    .replace(/127\.0\.0\.1:400(\d)/g, (_, index: string) => `127.0.0.1:${ports[Number(index)]}`)
    .replace('listen 443 ssl http2', `listen 127.0.0.1:${port}`)
    .replace('listen 80', `listen 127.0.0.1:${await freePort()}`)
    .replace(/^user .*/, process.getuid?.() === 0 ? 'user root;' : '')
    .replace(/ssl_.*;/g, '')
    .replaceAll('/var/log/nginx', folder)
    .replace('http {', `http { ${temporary.join(' ')}`);
  writeFileSync(join(folder, 'nginx.conf'), config);
  const nginx = spawn('nginx', ['-p', folder, '-c', 'nginx.conf', '-g', `daemon off; pid ${folder}/pid;`]);
  const ended = once(nginx, 'exit');
  onTestFinished(async () => {
    nginx.kill();
    await ended;
  });
  const address = `http://127.0.0.1:${port}`;
  await expect
    .poll(() =>
      fetch(`${address}/health`).then(
        ({ ok }) => ok,
        () => false,
      ),
    )
    .toBe(true);
  const log = join(folder, 'error.log');
  return { address, readFailures: () => readFileSync(log, 'utf8').match(/.*upstream.*/g) };
}

test.skipIf(!isInstalled)('behind nginx one visitor does not have the others refused', async () => {
  const database = await createDatabase();
  const [one, other] = [await startServer(database), await startServer(database)];
  const { address, readFailures } = await startNginx([one.address, other.address]);
  const large = { method: 'POST', body: 'x'.repeat(5_000_000) };
  const refused = Array.from({ length: 20 }, () => fetch(`${address}/api/v1/identity/login`, large));
  for (let count = 0; count < 20; count++) {
    expect((await fetch(`${address}/api/v1/app/config`)).status).toBe(200);
  }
  expect(new Set((await Promise.all(refused)).map(({ status }) => status))).toEqual(new Set([413]));
  expect(readFailures()).toBeNull();
});
