import { randomUUID } from 'node:crypto';
import { DAY_MS, tehranDayKeyPlus } from '#contract/rules/tehran-day';
import { challenge, respond } from '../arena/battles';
import type { Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { sendMessage } from '../rooms/chat';
import { joinRoom } from '../rooms/membership';
import { presetCatalogue } from '../rooms/message-presets';
import { roomOptions } from '../rooms/room-options';
import { createRoom } from '../rooms/rooms';
import { follow } from '../social/follows';
import { addCopies } from './copies';
import { SeededRandom } from './seeded-random';
import { addStudent } from './student';
import * as words from './words';

/** This many live through their year one by one. Whoever comes after them is a copy of one. */
const ONE_BY_ONE = 60;
const STUDENTS_A_ROOM = 12;

/** Fills a database with students and all that a school year of theirs leaves behind. Returns their ids. */
export async function fill(sql: Sql, count: number, now: Date, oneByOne = ONE_BY_ONE): Promise<string[]> {
  const random = new SeededRandom();
  const [{ first }] = await sql<[{ first: number }]>`
    select count(*) + 1 as first from identity.users where phone like '0990%'`;
  const students: string[] = [];
  for (let index = 0; index < Math.min(count, oneByOne); index++) {
    students.push(await addStudent(sql, first + index, 0.95 / (1 + index / 3), random, now));
  }
  if (count > oneByOne) {
    // Most students of a large app hardly use it.
    const leastBusy = students.slice(Math.floor((oneByOne * 2) / 3));
    students.push(...(await addCopies(sql, leastBusy, count - oneByOne, first + oneByOne)));
  }
  await addFollows(sql, students, oneByOne, random);
  await openRooms(sql, students, oneByOne, random, now);
  await addBattles(sql, students.slice(0, oneByOne), now);
  await announce(sql, now);
  await sql`analyze`;
  return students;
}

/** The first few in words, with their notifications, and the many at once. */
async function addFollows(sql: Sql, students: string[], oneByOne: number, random: SeededRandom) {
  for (const student of students.slice(0, oneByOne)) {
    for (let count = random.between(2, 9); count > 0; count--) {
      const other = random.of(students.slice(0, oneByOne));
      if (other !== student) await follow(sql, { followerId: student, followedId: other });
    }
  }
  await sql.begin(async tx => {
    await tx`set local statement_timeout = 0`;
    await tx`
      insert into profile.follows (follower_id, followed_id, accepted)
      select follower, (${students}::uuid[])[1 + (place + step * step * 31 % ${students.length - 1}) % ${students.length}], true
      from unnest(${students}::uuid[]) with ordinality people (follower, place), generate_series(1, 8) step
      where place > ${oneByOne}
      on conflict do nothing`;
  });
}

async function openRooms(sql: Sql, students: string[], oneByOne: number, random: SeededRandom, now: Date) {
  const presets = presetCatalogue.categories.flatMap(({ messages }) => messages);
  for (let start = 0; start < students.length; start += STUDENTS_A_ROOM) {
    const [host, ...members] = students.slice(start, start + STUDENTS_A_ROOM);
    const number = start / STUDENTS_A_ROOM;
    const [title, description, icon] = random.of(words.rooms, number);
    const room = {
      title: number < words.rooms.length ? title : `${title} ${number}`,
      description,
      icon,
      accentColor: random.of(roomOptions.palette),
      capacity: 50,
      isPublic: random.chance(0.9),
      voiceEnabled: true,
      pttEnabled: false,
    };
    const { id } = await createRoom(sql, { userId: host!, roomId: randomUUID() }, room, now);
    if (start >= oneByOne) {
      await sql`
        insert into rooms.memberships (room_id, user_id, role, joined_at, last_seen_at)
        select ${id}::uuid, unnest(${members}::uuid[]), 2, ${now}, ${now}`;
    } else {
      for (const member of members) {
        // A private room takes only whom it has invited.
        await joinRoom(sql, { userId: member, roomId: id }, now).catch(ignoreRefusal);
        await sendMessage(sql, { userId: member, roomId: id }, random.of(presets).id, now).catch(
          ignoreRefusal,
        );
      }
    }
    await sql`
      insert into rooms.study (room_id, user_id, day, seconds)
      select room_id, user_id, day, least(timed_seconds, 5400)
      from rooms.members join study.days using (user_id)
      where room_id = ${id} and timed_seconds > 0 and day > ${tehranDayKeyPlus(now, -14)}`;
  }
}

function ignoreRefusal(error: unknown) {
  if (!(error instanceof Refusal)) throw error;
}

/** The first has one battle running, one to answer and one that waits for the other. */
async function addBattles(sql: Sql, [first, second, third, fourth]: string[], now: Date) {
  if (!first || !second || !third || !fourth) return;
  await challenge(sql, second, { challengedUserId: first, durationDays: 3 }, now);
  const [{ id }] = await sql<[{ id: string }]>`
    select id from arena.battles where challenger_id = ${second} and challenged_id = ${first}`;
  await respond(sql, { userId: first, id }, true, now);
  await challenge(sql, third, { challengedUserId: first, durationDays: 7 }, now);
  await challenge(sql, first, { challengedUserId: fourth, durationDays: 1 }, now);
}

async function announce(sql: Sql, now: Date) {
  const rows = [
    {
      title: 'آزمون جمعه',
      bodyText: '<p>آزمون آزمایشی این هفته ساعت ۹ صبح شروع می‌شود.</p>',
      gradientKey: 'ocean',
    },
    {
      title: 'هفته‌ی بی‌گوشی',
      bodyText: '<p>یک هفته، هر روز دو ساعت بدون گوشی. با یک دوست شروع کن.</p>',
      gradientKey: 'forest',
    },
  ];
  const shownUntil = new Date(now.getTime() + 14 * DAY_MS);
  await sql`insert into content.magnets ${sql(rows.map(row => ({ ...row, shownUntil })))}`;
}
