/*
 * Tests the appearance preferences over the API: storing, replacing, keeping users apart and
 * refusing wrong values.
 */
import { expect, test } from 'vitest';
import { startServer } from '../test/server';

const path = '/identity/preferences';
const chosen = { themeId: 'aurora-night', themeMode: 'dark', fontScale: 115, reduceMotion: true };

test('keeps what a user chose, and answers with nothing before that', async () => {
  const { signUp } = await startServer();
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];

  expect(await sara.get(path)).toMatchObject({ success: true, data: null });
  await sara.put(path, chosen);
  // The second save meets the existing row and updates it.
  await sara.put(path, { ...chosen, fontScale: 130 });
  expect((await sara.get(path)).data).toEqual({ ...chosen, fontScale: 130 });
  expect((await omid.get(path)).data).toBeNull();
});

// Each row spoils one field of a valid choice, and its key is the field the error must name. The
// scale 131 is refused, while 130 is accepted above.
test.each([{ fontScale: 84 }, { fontScale: 131 }, { themeMode: 'blue' }, { themeId: '"><script>' }])(
  'refuses %o',
  async wrong => {
    const { signUp } = await startServer();
    const sara = await signUp();
    const reply = await sara.put(path, { ...chosen, ...wrong });
    expect(reply).toMatchObject({ status: 400, errors: [{ field: Object.keys(wrong)[0] }] });
    expect((await sara.get(path)).data).toBeNull();
  },
);
