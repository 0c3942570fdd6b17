/*
 * Checks the limits on requests, text and running tasks from both sides: ordinary use passes,
 * excess is refused, and one user's excess leaves others unaffected. The first two tests turn a
 * clock by hand, so hours pass at once and the waits come out exact. The other two go through a
 * started server and its database.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { untilLocked } from '../test/locks';
import { startServer } from '../test/server';
import { UserLimits } from './user-limits';

test('an hour with three busy tabs meets no limit, and an endless flood does', () => {
  let seconds = 0;
  const limits = new UserLimits(() => seconds * 1000);
  for (let entry = 0; entry < 500; entry++) limits.count('sara'); // what was logged offline
  // Each second adds 15 requests of 50 ms, 750 ms in all, while 1000 ms pass, so the 25 seconds
  // run up by the 500 entries shrink away.
  for (; seconds < 3600; seconds++) {
    for (let tab = 0; tab < 3; tab++) for (let i = 0; i < 5; i++) limits.count('sara');
  }

  const flood = () => {
    for (;;) limits.count('reza');
  };
  // The clock stands still, so 1000 requests fit and the next is one pause of 50 ms too many.
  expect(flood).toThrow(expect.objectContaining({ status: 429, retryAfter: 0.05 }));
  expect(() => limits.count('sara')).not.toThrow();
  // A refused request is not added to the usage, so a single second makes room for 20 more.
  seconds += 1;
  expect(() => limits.count('reza')).not.toThrow();
});

test('a day of writing meets no limit, and texts to fill a disk with do', () => {
  let hours = 0;
  const limits = new UserLimits(() => hours * 3_600_000);
  const longestNote = 100_000;
  // These come to 50 MB, about half of what a day allows.
  for (let saved = 0; saved < 500; saved++) limits.countText('sara', longestNote);
  const flood = () => {
    for (;;) limits.countText('reza', longestNote);
  };
  expect(flood).toThrow(expect.objectContaining({ status: 429 }));
  expect(() => limits.countText('sara', longestNote)).not.toThrow();
  // An hour gives back a 24th of the day's bytes, about 4.4 MB, which is room for 43 such notes.
  hours += 1;
  expect(() => limits.countText('reza', longestNote)).not.toThrow();
});

test('a small edit of a long note counts as much as the note', async () => {
  const { signUp, send } = await startServer();
  const { headers, post } = await signUp();
  const note = { title: 'حد', content: 'ن'.repeat(50_000) };
  const { data } = await post<{ id: string }>('/knowledge/notes', note);
  // Watched only from here on, so that the bytes counted when the note was created cannot satisfy
  // the check below.
  const counted = vi.spyOn(UserLimits.prototype, 'countText');
  onTestFinished(() => counted.mockRestore());
  const edit = {
    headers: { ...headers, 'x-edited-fields': 'title' },
    body: { title: 'حد و پیوستگی', content: '' },
  };
  expect(await send('PUT', `/knowledge/notes/${data!.id}`, edit)).toMatchObject({
    data: { title: 'حد و پیوستگی', content: note.content },
  });
  // The content alone is 50,000 letters of two bytes each, while the edit sends only a short
  // title, so a figure this high must include the stored note.
  expect(Math.max(...counted.mock.calls.map(([, bytes]) => bytes))).toBeGreaterThan(100_000);
});

test('five users with many slow writes leave the database to the others', async () => {
  const { sql, signUp } = await startServer();
  const slow = await Promise.all(Array.from({ length: 5 }, () => signUp()));
  const reza = await signUp();
  let writes: Promise<{ status: number }>[] = [];
  await sql.begin(async tx => {
    // Holds the rows of the five users, so that their writes hang until this transaction ends.
    await tx`select from identity.users where id = any(${slow.map(({ id }) => id)}) for update`;
    writes = slow.flatMap((user, who) =>
      Array.from({ length: 12 }, (_, i) => user.post('/identity/username', { username: `sara_${who}_${i}` })),
    );
    // Three of each user's twelve writes run at a time, five times three; the other 45 wait in
    // their slots without reaching the database.
    await untilLocked(sql, 15);
    expect(await reza.post('/identity/username', { username: 'reza' })).toMatchObject({ status: 200 });
  });
  // Awaited only after the transaction, since the writes cannot finish while it holds the rows.
  const answers = await Promise.all(writes);
  expect(answers.every(({ status }) => status === 200)).toBe(true);
});
