/*
 * Checks that a track is really recorded as FLAC and stays under 4 MB, and that the server hands
 * out parts of music files.
 */
import { randomUUID } from 'node:crypto';
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { FocusTrack } from '#contract/study';
import { startServer } from '../test/server';
import { MUSIC_FOLDER } from './music-files';
import { recordTrack, tracks } from './tracks';

test('records its own music, in files that a phone can take', () => {
  const file = recordTrack(tracks[0]!.id);
  expect(file.toString('latin1', 0, 4)).toBe('fLaC');
  expect(file.length).toBeLessThan(4_000_000);
});

test('lets players jump into the middle of a track', async () => {
  const { signUp } = await startServer();
  const { data } = await (await signUp()).get<FocusTrack[]>('/study/focus-tracks');
  expect(data).toHaveLength(tracks.length);
  // A small file of its own under a random name spares recording a track and cannot clash with
  // another run.
  const name = `${randomUUID()}.flac`;
  const path = join(MUSIC_FOLDER, name);
  writeFileSync(path, '0123456789');
  onTestFinished(() => rmSync(path));

  // The name replaces the last part of the track's address, so the request takes the route players
  // use.
  const address = new URL(name, data![0]!.streamUrl);
  const part = await fetch(address, { headers: { range: 'bytes=7-' } });
  expect([part.status, await part.text()]).toEqual([206, '789']);
  expect(await fetch(new URL('hail.flac', address))).toMatchObject({ status: 404 });
});
