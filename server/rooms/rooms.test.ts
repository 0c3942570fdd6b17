/*
 * Drives the rooms API the way clients do: students sign up on a started server, send requests,
 * and the replies are compared with what is expected. Each test starts its own server and makes
 * its own rooms, so the steps within a test depend on one another, but tests do not. Where time
 * matters, a test hands the server a clock that it moves itself. Where no request in the test
 * could set up or show something, it goes to the database through the server's `sql`.
 */
import { expect, test } from 'vitest';
import type { RoomMessagePage } from '#contract/room-chat';
import type {
  RoomCursorPage,
  RoomDetail,
  RoomEditRequest,
  RoomInviteCode,
  RoomMemberPage,
  RoomSummary,
} from '#contract/rooms';
import { startServer } from '../test/server';

/**
 * Taken from what `signUp` resolves to, so it follows the test server without being declared
 * twice.
 */
type Student = Awaited<ReturnType<Awaited<ReturnType<typeof startServer>>['signUp']>>;

/**
 * The settings come last in the request, so a test names just what differs from a public room for
 * ten with open voice.
 */
const roomOf = async (host: Student, settings: Partial<RoomEditRequest> = {}) => {
  const request: RoomEditRequest = {
    title: 'کنکوری‌های سحرخیز',
    capacity: 10,
    isPublic: true,
    voiceEnabled: true,
    pttEnabled: false,
    ...settings,
  };
  const { data, ...reply } = await host.post<RoomSummary>('/rooms', request);
  // A refusal has no data. Throwing the rest of the reply puts its error code in the test's
  // failure, instead of a later error about a missing id.
  if (!data) throw new Error(JSON.stringify(reply));
  return data;
};
const detailOf = async (student: Student, id: string) =>
  (await student.get<RoomDetail>(`/rooms/${id}`)).data!;
/**
 * Reads one page and follows no cursor, so it suits tests with few rooms. The query must already
 * be encoded.
 */
const titlesOf = async (student: Student, query = '') => {
  const { data } = await student.get<RoomCursorPage>(`/rooms/v2?${query}`);
  return data!.items.map(({ title }) => title);
};

test('a room is created, found, joined, edited and left; the host hands it on', async () => {
  const { signUp } = await startServer();
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];
  // The two spaces in the title and the # in the description are there for the checks below: the
  // first must shrink to one in `displayTitle`, the second must give a tag.
  const { id } = await roomOf(sara, {
    title: '📚 ریاضی  دوازدهم',
    description: 'تست و مرور #شب‌امتحان',
    icon: 'target',
  });
  const [listed] = (await omid.get<RoomCursorPage>('/rooms/v2')).data!.items;
  // The marked tag comes first, then the topics in the order of their table, not of the text. That
  // makes three, under the limit of four.
  expect(listed).toMatchObject({
    id,
    displayTitle: '📚 ریاضی دوازدهم',
    visibility: 'Public',
    hostUserId: sara.id,
    isMine: false,
    memberCount: 1,
    tags: ['شب‌امتحان', 'ریاضی', 'تست'],
  });
  // A public room can be looked at from outside, but without the Invite permission its code is
  // null.
  expect(await detailOf(omid, id)).toMatchObject({ isMember: false, permissions: [], inviteCode: null });

  // Sent together, as by a double tap. Both must succeed, yet the total of 2 below shows that the
  // student was counted once.
  const joins = await Promise.all([omid.post(`/rooms/${id}/join`, {}), omid.post(`/rooms/${id}/join`, {})]);
  expect(joins.map(({ success }) => success)).toEqual([true, true]);
  expect(await detailOf(omid, id)).toMatchObject({
    isMember: true,
    permissions: ['Invite', 'StartVoice'],
    memberTotal: 2,
    memberPreview: [
      { fullName: 'سارا کریمی', role: 'Owner', isHost: true },
      { fullName: 'امید کریمی', role: 'Member', isHost: false },
    ],
    voice: { available: true, mode: 'open', disabledReason: null },
  });

  // Asks for push-to-talk while turning voice off, and leaves the icon out. The settings are
  // replaced as a whole, so `pttEnabled` ends up false and the earlier icon is gone.
  const edit = { title: 'ریاضی', capacity: 20, isPublic: true, voiceEnabled: false, pttEnabled: true };
  expect(await omid.put(`/rooms/${id}`, edit)).toMatchObject({ status: 403, errorCode: 'Room.NotAllowed' });
  expect(await sara.put(`/rooms/${id}`, edit)).toMatchObject({
    data: { capacity: 20, pttEnabled: false, icon: null },
  });

  // The host leaves and the one member left becomes host. When that one leaves too, the room is
  // closed: it answers 404 and is no longer listed.
  await sara.delete(`/rooms/${id}/leave`);
  expect(await detailOf(omid, id)).toMatchObject({ memberTotal: 1, room: { hostUserId: omid.id } });
  await omid.delete(`/rooms/${id}/leave`);
  expect(await omid.get(`/rooms/${id}`)).toMatchObject({ status: 404, errorCode: 'Room.Closed' });
  expect(await titlesOf(sara)).toEqual([]);
});

test('gives the last free place once', async () => {
  const { signUp } = await startServer();
  const { id } = await roomOf(await signUp(), { capacity: 3 });
  const students = await Promise.all(Array.from({ length: 6 }, () => signUp()));
  // The host takes one of the three places, so six requests at once compete for two. The set of
  // codes below also proves that the other four were refused for a full room and not for some
  // other failure.
  const replies = await Promise.all(students.map(student => student.post(`/rooms/${id}/join`, {})));
  expect(replies.filter(({ success }) => success)).toHaveLength(2);
  expect(new Set(replies.map(({ errorCode }) => errorCode))).toEqual(new Set([null, 'Room.Full']));
});

test('a private room is for its members and for whoever has its code', async () => {
  const { signUp } = await startServer();
  const [sara, omid, mina] = [await signUp(), await signUp(), await signUp()];
  const { id } = await roomOf(sara, { isPublic: false });
  // A stranger gets 404 and not 403, so the reply does not tell that the room exists. The path is
  // compared along with the status so that a failure names it.
  for (const path of ['', '/members', '/messages', '/messages/presets', '/invite-link']) {
    expect([path, (await omid.get(`/rooms/${id}${path}`)).status]).toEqual([path, 404]);
  }
  expect((await omid.post(`/rooms/${id}/join`, {})).status).toBe(404);
  expect((await titlesOf(omid)).filter(title => title !== 'اتاق روزانه')).toEqual([]);
  expect(await titlesOf(sara)).toHaveLength(1);

  const { code } = (await sara.post<RoomInviteCode>(`/rooms/${id}/invite-link`, {})).data!;
  expect(code).toMatch(/^[A-Z0-9]{12}$/);
  // The code is made of capitals but is accepted in small letters as well.
  expect(await omid.post(`/rooms/join-link/${code.toLowerCase()}`, {})).toMatchObject({ success: true });
  // An ordinary member of a private room can't let others in.
  expect(await detailOf(omid, id)).toMatchObject({ permissions: ['StartVoice'], inviteCode: null });
  // Now 403, as a member already knows of the room and merely lacks the permission.
  expect((await omid.post(`/rooms/${id}/invite-link`, {})).status).toBe(403);

  // Asking again makes a new code, and the one before stops working at once.
  await sara.post(`/rooms/${id}/invite-link`, {});
  const old = await mina.post(`/rooms/join-link/${code}`, {});
  expect(old).toMatchObject({ status: 404, errorCode: 'Room.InviteCodeInvalid' });

  await sara.post(`/rooms/${id}/invite/${mina.id}`, {});
  const [invitation] = (await mina.get<{ id: string }[]>('/rooms/invitations')).data!;
  // An invitation belongs to the student it was sent to. For another, even a member of the room,
  // it is not found.
  expect((await omid.put(`/rooms/invitations/${invitation!.id}/accept`, {})).status).toBe(404);
  await mina.put(`/rooms/invitations/${invitation!.id}/accept`, {});
  expect(await detailOf(mina, id)).toMatchObject({ isMember: true, memberTotal: 3 });
  expect((await mina.get('/rooms/invitations')).data).toEqual([]);
});

test('a ban holds for joining, the code and all that is read, until it ends', async () => {
  let now = new Date('2026-03-10T10:00Z');
  // The server asks this function for the time, so assigning `now` later moves its clock without
  // waiting.
  const { signUp } = await startServer(undefined, () => now);
  const [sara, omid, mina] = [await signUp(), await signUp(), await signUp()];
  const { id } = await roomOf(sara);
  const { code } = (await sara.post<RoomInviteCode>(`/rooms/${id}/invite-link`, {})).data!;
  for (const student of [omid, mina]) await student.post(`/rooms/${id}/join`, {});
  // As the steps below show, mode 0 puts a member out but lets them return, mode 1 bans for
  // `durationMinutes`, and mode 2 bans with no end given.
  const moderate = (who: Student, target: Student, request: object) =>
    who.post(`/rooms/${id}/members/${target.id}/moderate`, request);

  expect((await moderate(omid, mina, { mode: 2 })).status).toBe(403);
  expect((await moderate(sara, sara, { mode: 0 })).status).toBe(403);
  // A length of 7 minutes is refused, while 15 is accepted below.
  expect((await moderate(sara, omid, { mode: 1, durationMinutes: 7 })).status).toBe(400);

  // The second time the student is already out, and that still counts as success.
  for (let times = 0; times < 2; times++) {
    expect(await moderate(sara, omid, { mode: 0 })).toMatchObject({ success: true });
  }
  expect((await omid.post(`/rooms/${id}/join`, {})).success).toBe(true);
  await moderate(sara, omid, { mode: 1, durationMinutes: 15 });
  await moderate(sara, mina, { mode: 2 });
  // For each student in turn: joining, joining by code, and reading the members. The room is
  // public, so without a ban all three would work.
  const attempts = () =>
    Promise.all(
      [omid, mina].map(async student => [
        (await student.post(`/rooms/${id}/join`, {})).errorCode,
        (await student.post(`/rooms/join-link/${code}`, {})).errorCode,
        (await student.get(`/rooms/${id}/members`)).errorCode,
      ]),
    );
  const refused = Array.from({ length: 3 }, () => 'Room.Banned');
  expect(await attempts()).toEqual([refused, refused]);
  // Exactly 15 minutes after the ban began it no longer holds, so its last moment is not included.
  // The ban of mode 2 still stands.
  now = new Date('2026-03-10T10:15Z');
  expect(await attempts()).toEqual([[null, null, null], refused]);
});

test('lists by page in every order, and refuses cursors that do not fit', async () => {
  const { signUp } = await startServer();
  const sara = await signUp();
  // Five rooms at two a page make three pages. One title starts with an emoji, which must not
  // count when titles are put in order.
  const titles = ['پ', 'ب', '🎯 آ', 'چ', 'ت'];
  // Made one after the other, so that the order by creation is certain.
  for (const title of titles) await roomOf(sara, { title });
  for (const sort of ['popular', 'participants', 'active', 'created', 'alphabetical']) {
    const found: string[] = [];
    let cursor = '';
    do {
      const address: string = `/rooms/v2?sort=${sort}&limit=2${cursor && `&cursor=${cursor}`}`;
      const { items, nextCursor } = (await sara.get<RoomCursorPage>(address)).data!;
      found.push(...items.map(({ title }) => title));
      cursor = nextCursor ?? '';
      // A cursor holds a place in one order, so using it with another sort must be refused rather
      // than give a wrong page.
      if (sort === 'created' && cursor) {
        expect(await sara.get(`/rooms/v2?sort=active&cursor=${cursor}`)).toMatchObject({
          status: 400,
          errorCode: 'Room.CursorSortMismatch.Validation',
        });
      }
    } while (cursor);
    // Sorting both sides checks, for any order, that no room is lost or repeated between pages.
    expect([sort, found.toSorted()]).toEqual([sort, titles.toSorted()]);
    // The order of the Persian alphabet: by character code ت would come before پ.
    if (sort === 'alphabetical') expect(found).toEqual(['🎯 آ', 'ب', 'پ', 'ت', 'چ']);
    if (sort === 'created') expect(found).toEqual(titles.toReversed());
  }
  // The second one decodes to a proper array with a real sort name, so being readable is not
  // enough.
  for (const cursor of ['nonsense', Buffer.from('["popular","a",1,2]').toString('base64url')]) {
    const reply = await sara.get(`/rooms/v2?cursor=${cursor}`);
    expect(reply).toMatchObject({ status: 400, errorCode: 'Room.CursorInvalid.Validation' });
  }
});

test('finds rooms by the beginnings of their words, however they are typed, and by filters', async () => {
  const { signUp } = await startServer();
  const [sara, omid] = [await signUp(), await signUp()];
  await roomOf(sara, { title: 'شب‌خوان‌های کنکور', voiceEnabled: false });
  await roomOf(sara, { title: 'زبان برای همه', description: 'آیلتس' });
  const { id } = await roomOf(omid, { title: 'شیمی', capacity: 2 });
  // Fills the room of two, which `hasCapacity` below must then leave out.
  await sara.post(`/rooms/${id}/join`, {});
  const search = (q: string) => titlesOf(sara, `q=${encodeURIComponent(q)}`);
  // Typed with the Arabic kaf, while the title has the Persian one.
  expect(await search('كنكور')).toEqual(['شب‌خوان‌های کنکور']);
  // A word with a half-space is indexed both whole and in parts, so it is found written together
  // and, in the next line, written apart.
  expect(await search('شبخوان')).toEqual(['شب‌خوان‌های کنکور']);
  expect(await search('شب خوان')).toEqual(['شب‌خوان‌های کنکور']);
  for (const typed of ['آیلت', 'ايلت']) expect(await search(typed)).toEqual(['زبان برای همه']);
  // The quotes and the bar are dropped, which leaves two beginnings that one room must both have.
  // Taken as an operator, the bar would have found rooms with either.
  expect(await search("ش' | 'ز")).toEqual([]);
  // With no letters or digits there is nothing to look for, and the answer is no rooms rather than
  // all of them.
  expect([await search('!!'), await search('📚')]).toEqual([[], []]);
  expect(await titlesOf(omid, 'mine=true')).toEqual(['شیمی']);
  // The first room has no voice and the third is full, which leaves the second.
  expect(await titlesOf(omid, 'hasCapacity=true&voiceEnabled=true')).toEqual(['زبان برای همه']);
  // Of several tags one is enough, unlike typed words, which must all match.
  const tags = ['شیمی', 'زبان'].map(tag => `tags=${encodeURIComponent(tag)}`).join('&');
  expect((await titlesOf(omid, tags)).toSorted()).toEqual(['زبان برای همه', 'شیمی']);
});

test('members follow each other in one order over all pages, and strangers learn less of them', async () => {
  const { signUp } = await startServer();
  const [sara, ...others] = await Promise.all(Array.from({ length: 5 }, () => signUp()));
  const { id } = await roomOf(sara!);
  // One student stays out as the stranger. The others join in turn, as the order of members
  // checked below is that of joining, after the host.
  for (const student of others.slice(1)) await student.post(`/rooms/${id}/join`, {});
  const first = (await sara!.get<RoomMemberPage>(`/rooms/${id}/members?limit=3`)).data!;
  const second = (await sara!.get<RoomMemberPage>(`/rooms/${id}/members?limit=3&cursor=${first.nextCursor}`))
    .data!;
  expect([first.hasMore, second.hasMore, second.nextCursor, first.total]).toEqual([true, false, null, 4]);
  const ids = [...first.items, ...second.items].map(({ userId }) => userId);
  expect(ids).toEqual([sara!.id, ...others.slice(1).map(student => student.id)]);
  expect(first.items[0]!.lastSeenAt).toBeTruthy();
  expect(
    (await others[0]!.get<RoomMemberPage>(`/rooms/${id}/members`)).data!.items[0]!.lastSeenAt,
  ).toBeNull();
});

test('a fellow member sees what was studied here, and when, only of those who show it', async () => {
  const { signUp, sql } = await startServer();
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];
  const { id } = await roomOf(sara);
  await omid.post(`/rooms/${id}/join`, {});
  // 1800 seconds, seen below as 30 minutes.
  await sql`insert into rooms.study values (${id}, ${sara.id}, '2026-03-10', 1800)`;
  /** Of Sara, as she and Omid see her. */
  const seen = async (...flags: string[]) => {
    // The flags not named are turned on again, so no call depends on the one before.
    const hidden = Object.fromEntries(flags.map(flag => [flag, false]));
    const open = { isPublic: true, showActivity: true, showStats: true };
    await sql`update identity.users set ${sql({ ...open, ...hidden })} where id = ${sara.id}`;
    return Promise.all(
      [sara, omid].map(async student => {
        const { studyMinutes, lastSeenAt } = (await detailOf(student, id)).memberPreview[0]!;
        return [studyMinutes, lastSeenAt !== null];
      }),
    );
  };
  const all = [30, true];
  // Each pair is what Sara sees of herself, then what Omid sees. Hiding activity takes away both
  // values, hiding stats takes away the minutes alone, and her own view never changes.
  expect(await seen()).toEqual([all, all]);
  expect(await seen('showActivity')).toEqual([all, [0, false]]);
  expect(await seen('showStats')).toEqual([all, [0, true]]);
  expect(await seen('isPublic')).toEqual([all, [0, false]]);
  // With this row Omid follows her, and a profile that is not public is open to him again.
  await sql`insert into profile.follows values (${omid.id}, ${sara.id}, true)`;
  expect(await seen('isPublic')).toEqual([all, all]);
});

test('the chat numbers its messages and refuses haste, repeats and words of one’s own', async () => {
  let now = new Date('2026-03-10T10:00Z');
  const { signUp } = await startServer(undefined, () => now);
  const [sara, omid] = [await signUp(), await signUp()];
  const { id } = await roomOf(sara);
  const send = (student: Student, presetId: string) => student.post(`/rooms/${id}/messages`, { presetId });
  expect((await send(omid, 'general.hello')).errorCode).toBe('Room.MembersOnly');
  await omid.post(`/rooms/${id}/join`, {});

  expect((await send(omid, 'general.hello')).data).toMatchObject({
    sequence: 1,
    senderId: omid.id,
    text: 'سلام بچه‌ها 👋',
  });
  // A repeat is judged by sender: the same words from the other student pass in the next line.
  // They get number 2, so a refused message uses up no number.
  expect((await send(omid, 'general.hello')).errorCode).toBe('RoomMessage.Duplicate');
  expect((await send(sara, 'general.hello')).data).toMatchObject({ sequence: 2 });
  expect((await send(sara, 'سلام')).errorCode).toBe('RoomMessagePreset.Inactive');
  // Four seconds later the same words are no longer a repeat.
  now = new Date('2026-03-10T10:00:04Z');
  expect((await send(omid, 'general.hello')).success).toBe(true);
  // Different presets, so that the limit on haste is met and not the one on repeats. With the
  // message before, that makes five in the same moment, and the next is refused.
  for (const preset of ['study.focus', 'study.break', 'study.water', 'study.tired']) await send(omid, preset);
  expect(await send(omid, 'general.yes')).toMatchObject({
    status: 429,
    errorCode: 'RoomMessage.RateLimited',
  });

  const history = async (query: string) => {
    const { items } = (await sara.get<RoomMessagePage>(`/rooms/${id}/messages?${query}`)).data!;
    return items.map(({ sequence }) => sequence);
  };
  // Newest first. Seven messages were accepted, and the refused ones left no gaps.
  expect(await history('pageSize=3')).toEqual([7, 6, 5]);
  // The number given is itself left out.
  expect(await history('beforeSequence=3')).toEqual([2, 1]);
});

test('a report names somebody of the room and reaches the support staff', async () => {
  const { signUp, sql } = await startServer();
  const [sara, omid, stranger] = [await signUp(), await signUp(), await signUp()];
  const { id } = await roomOf(sara);
  const report = (reportedUserId: string, category = 'spam') =>
    omid.post(`/rooms/${id}/reports`, { reportedUserId, category, description: ' هر دقیقه پیام می‌دهد ' });
  expect((await report(stranger.id)).status).toBe(404);
  expect((await report(sara.id, 'nothing')).status).toBe(400);
  expect((await report(sara.id)).success).toBe(true);
  // A single row, so the two refused reports stored nothing, and the spaces around the description
  // are gone.
  expect(await sql`select reported_user_id, description from rooms.reports`).toEqual([
    { reportedUserId: sara.id, description: 'هر دقیقه پیام می‌دهد' },
  ]);
});
