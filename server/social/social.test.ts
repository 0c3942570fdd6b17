import { expect, test } from 'vitest';
import type { NotificationItem } from '#contract/notifications';
import { comparableName } from '#contract/rules/persian-text';
import type { FollowRequest, UserSearchRow } from '#contract/social';
import { startServer } from '../test/server';

async function start() {
  const server = await startServer();
  const { sql } = server;
  type Person = Awaited<ReturnType<typeof server.signUp>>;
  return {
    ...server,
    change: (person: Person, columns: Record<string, string | boolean | number>) =>
      sql`update identity.users set ${sql(columns)} where id = ${person.id}`,
    told: async (person: Person) => {
      const { data } = await person.get<NotificationItem[]>('/notifications');
      return data!.map(({ type, actionUrl }) => `${type} ${actionUrl}`);
    },
    requests: async (person: Person) =>
      (await person.get<FollowRequest[]>('/identity/follow-requests/pending')).data!,
    names: async (person: Person, path: string) => {
      const { data } = await person.get<UserSearchRow[]>(path);
      return data!.map(({ firstName }) => firstName);
    },
  };
}

test('a public account is followed at once, a private one answers first', async () => {
  const { signUp, change, told, requests, runDueJobs } = await start();
  const [sara, reza] = [await signUp('سارا'), await signUp('رضا')];
  const path = `/identity/users/${reza.id}/follow`;
  const isFollowing = async () => {
    const { data } = await sara.get<{ followStatus: string }>(`/identity/users/${reza.id}/profile`);
    return data!.followStatus;
  };

  for (let time = 0; time < 2; time++) {
    expect(await sara.post(path, {})).toMatchObject({ data: { status: 'Accepted' } });
  }
  await sara.delete(path);
  expect(await isFollowing()).toBe('None');
  await sara.post(path, {});
  expect(await told(reza)).toEqual([`follow.new /users/${sara.id}`]); // once, however often it happens
  await sara.delete(path);

  await change(reza, { isPublic: false });
  expect(await sara.post(path, {})).toMatchObject({ data: { status: 'Pending' } });
  const [first] = await requests(reza);
  expect(first).toMatchObject({ followerId: sara.id, fullName: 'سارا کریمی' });
  expect((await told(reza))[0]).toBe('follow.request /search?requests=open');
  await sara.delete(path);
  expect(await requests(reza)).toEqual([]);
  const accept = (id: string) => reza.put(`/identity/follow-requests/${id}/accept`, {});
  expect(await accept(first!.requestId)).toMatchObject({ status: 404 });

  await sara.post(path, {});
  const [second] = await requests(reza);
  const { requestId } = second!;
  expect(await sara.put(`/identity/follow-requests/${requestId}/accept`, {})).toMatchObject({ status: 404 });
  await sara.delete(`/identity/follow-requests/${requestId}/reject`);
  expect(await isFollowing()).toBe('Pending');
  expect(await accept(requestId)).toMatchObject({ success: true });
  expect(await accept(requestId)).toMatchObject({ success: true });
  expect(await isFollowing()).toBe('Accepted');
  expect(await told(sara)).toEqual([`follow.accepted /users/${reza.id}`]);
  await reza.delete(`/identity/follow-requests/${requestId}/reject`);
  expect(await isFollowing()).toBe('Accepted');

  await sara.delete(path);
  await sara.post(path, {});
  expect(await isFollowing()).toBe('Pending');
  const shown = { showActivity: true, showStats: true, showTimeline: true, showBadges: true };
  await reza.put('/identity/profile/privacy', { isPublic: true, ...shown });
  await runDueJobs();
  expect(await isFollowing()).toBe('Accepted');
  expect(await told(sara)).toEqual(Array(2).fill(`follow.accepted /users/${reza.id}`));

  expect(await sara.post(`/identity/users/${sara.id}/follow`, {})).toMatchObject({ status: 400 });
  expect(await sara.post('/identity/users/nobody/follow', {})).toMatchObject({ status: 404 });
});

test('people are found however their name is typed', async () => {
  const { signUp, change, names } = await start();
  const viewer = await signUp('محمدرضا');
  const person = await signUp('محمد\u200cرضا');
  await change(person, { lastName: 'یگانه کیا', username: 'M_reza_10' });
  await signUp('سارا');
  const closed = await signUp('محمدرضا');
  await change(closed, { status: 3 });
  const find = (typed: string) =>
    names(viewer, `/identity/users/search?q=${encodeURIComponent(typed)}&page=1&pageSize=20`);

  for (const typed of [
    'محمدرضا',
    'محمد رضا ي',
    'رضا',
    'يگانه',
    'یگانه‌كيا',
    'کیا محمد',
    '@m_REZA',
    'mreza۱۰',
    'reza',
  ]) {
    expect([typed, await find(typed)]).toEqual([typed, ['محمد\u200cرضا']]);
  }
  for (const typed of ['حمدرضا', '__', '%', ' ', "' or 1=1", '😀']) {
    expect([typed, await find(typed)]).toEqual([typed, []]);
  }
  await change(person, { firstName: 'امیر' });
  expect(await find('محمدرضا')).toEqual([]);
  expect(await find('امیر')).toEqual(['امیر']);
});

test('pages of people repeat nobody, and a list shows the latest first', async () => {
  const { signUp, change, names } = await start();
  const viewer = await signUp('خودم');
  const people = [];
  for (const name of ['یک', 'دو', 'سه', 'چهار', 'پنج']) people.push(await signUp(name));
  for (const person of people) {
    await change(person, { lastName: 'نادری نادر', grade: 'دهم' });
    await viewer.post(`/identity/users/${person.id}/follow`, {});
  }
  await change(people[1]!, { isPublic: false });
  await change(people[2]!, { grade: 'نهم' });
  const all = async (path: string) => {
    const pages = [1, 2, 3, 4].map(page => names(viewer, `${path}page=${page}&pageSize=2`));
    return (await Promise.all(pages)).flat();
  };
  expect((await all('/identity/users/search?q=نادر&')).sort()).toEqual(
    ['دو', 'سه', 'پنج', 'چهار', 'یک'].sort(),
  );
  expect(await all('/identity/users/explore?')).toEqual(['پنج', 'چهار', 'سه', 'یک']);
  expect(await all('/identity/users/explore?grade=دهم&')).toEqual(['پنج', 'چهار', 'یک']);
  // As they wrote it themselves, and as the list of grades and fields has it.
  await change(people[3]!, { grade: 'پشت كنكور', field: 'فني و حرفه‌ای' });
  expect(await all('/identity/users/explore?grade=پشت‌کنکور&field=فنی‌وحرفه‌ای&')).toEqual(['چهار']);
  expect(await all('/identity/users/explore?grade=دهم&')).toEqual(['پنج', 'یک']);
  expect(await all(`/identity/users/${viewer.id}/following?`)).toEqual(['پنج', 'چهار', 'سه', 'دو', 'یک']);
  expect(await all(`/identity/users/${people[0]!.id}/followers?`)).toEqual(['خودم']);
});

test('the database folds names as the rest of the system does', async () => {
  const { sql } = await startServer();
  const names = ['آيدا كُريمى', 'شب‌خوان ۱۲', 'ســارا ٣٤', 'مؤمنة', 'رئیس ٱلف', 'Ali REZA', 'ﻻله'];
  const folded = await sql<
    { name: string }[]
  >`select social.folded(name) as name from unnest(${names}::text[]) name`;
  expect(folded.map(({ name }) => name)).toEqual(names.map(comparableName));
});
