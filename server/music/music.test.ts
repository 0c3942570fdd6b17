import { expect, test } from 'vitest';
import type { FocusTrack } from '#contract/study';
import { startServer } from '../test/server';

test('makes its own music, and lets players jump into the middle of it', async () => {
  const { signUp } = await startServer();
  const { data: tracks } = await (await signUp()).get<FocusTrack[]>('/study/focus-tracks');
  const address = tracks?.[0]?.streamUrl ?? '';

  const ask = () => fetch(address, { headers: { range: 'bytes=0-3' } });
  let start = await ask();
  while (start.status === 503) start = await ask(); // a busy machine plays for longer than a request may take
  expect(start.status).toBe(206);
  expect(await start.text()).toBe('fLaC');
  const size = Number(start.headers.get('content-range')?.split('/')[1]);
  expect(size).toBeLessThan(4_000_000);
  const end = await fetch(address, { headers: { range: `bytes=${size - 10}-` } });
  expect([end.status, (await end.arrayBuffer()).byteLength]).toEqual([206, 10]);
  expect(await fetch(address.replace('rain', 'hail'))).toMatchObject({ status: 404 });
});
