import { randomUUID } from 'node:crypto';
import { actTypes, evColors } from '#contract/rules/calendar-event';
import { milestoneCategories } from '#contract/rules/milestone-category';
import { DAY_MS, HOUR_MS, MINUTE_MS, tehranDayKeyPlus, tehranDayStart } from '#contract/rules/tehran-day';
import { addEvent } from '../calendar/events';
import type { Sql } from '../core/database';
import { addCard, addDeck, answerCard } from '../knowledge/decks';
import { addMistake } from '../knowledge/mistakes';
import { addNote } from '../knowledge/notes';
import { saveMood } from '../mood/moods';
import { addTodo, completeTodo } from '../planning/todos';
import { addMilestone } from '../profile/milestones';
import { profilePresets } from '../profile/presets';
import { changeStudy } from '../study/ledger';
import type { SeededRandom } from './seeded-random';
import * as words from './words';

/** Adds a student with all that a school year leaves behind. `diligence` goes from 0 to 1. */
export async function addStudent(
  sql: Sql,
  index: number,
  diligence: number,
  random: SeededRandom,
  now: Date,
) {
  const [firstName, lastName] = [random.of(words.firstNames, index), random.of(words.lastNames, index)];
  const user = {
    phone: `0990${String(index).padStart(7, '0')}`,
    firstName,
    lastName,
    username: `student_${index}`,
    grade: random.of(words.grades),
    field: random.of(words.fields),
    headline: random.of(words.headlines),
    avatarPreset: random.of(profilePresets.avatars).key,
    coverPreset: random.of(profilePresets.covers).key,
    isPublic: random.chance(0.85),
    createdAt: new Date(now.getTime() - 340 * DAY_MS),
  };
  const [{ id }] = await sql<[{ id: string }]>`insert into identity.users ${sql(user)} returning id`;
  await study(sql, id, diligence, random, now);
  await write(sql, id, random, now);
  await plan(sql, id, random, now);
  return id;
}

/** By the timer, in the morning and after school, for as long as the student is diligent. */
async function study(sql: Sql, userId: string, diligence: number, random: SeededRandom, now: Date) {
  const rows: object[] = [];
  const days = new Set<string>();
  const favourites = Array.from({ length: 4 }, () => random.of(words.subjects));
  for (let ago = 0; ago < 330; ago++) {
    if (!random.chance(ago < 12 ? diligence + 0.2 : diligence)) continue;
    const date = tehranDayKeyPlus(now, -ago);
    let start = tehranDayStart(date).getTime() + random.between(6, 16) * HOUR_MS;
    for (let count = random.between(1, 5); count > 0; count--) {
      const minutes = random.between(3, 18) * 5;
      const startedAt = new Date(start);
      const endedAt = new Date(start + minutes * MINUTE_MS);
      start += (minutes + random.between(2, 8) * 5) * MINUTE_MS;
      if (endedAt > now || start > tehranDayStart(date).getTime() + DAY_MS) break;
      const activityType = random.of(['learning', 'learning', 'review', 'test', 'summary']);
      const totalTests = activityType === 'test' ? random.between(10, 60) : null;
      rows.push({
        userId,
        subjectName: random.of(favourites),
        activityType,
        totalTests,
        correctTests: totalTests && Math.floor(totalTests * (0.5 + random.next() / 2)),
        durationMinutes: minutes,
        date,
        startedAt,
        endedAt,
        source: 1,
        timedFrom: startedAt,
        timedUntil: endedAt,
        timedMinutes: minutes,
      });
      days.add(date);
    }
  }
  if (!rows.length) return;
  await changeStudy(sql, userId, now, async tx => {
    await tx`insert into study.activities ${tx(rows)}`;
    return { days: [...days], result: undefined };
  });
}

async function write(sql: Sql, userId: string, random: SeededRandom, now: Date) {
  const daysAgo = (days: number) => new Date(now.getTime() - days * DAY_MS);
  for (const note of words.notes.filter(() => random.chance(0.7))) {
    await addNote(sql, { userId, id: randomUUID() }, note, daysAgo(random.between(1, 90)));
  }
  for (const { name, subjectName, cards } of words.decks.filter(() => random.chance(0.6))) {
    const deck = await addDeck(sql, { userId, id: randomUUID() }, { name, subjectName }, daysAgo(40));
    for (const [front, back] of cards) {
      const card = await addCard(
        sql,
        { userId, deckId: deck.id, id: randomUUID() },
        { front, back },
        daysAgo(40),
      );
      for (const days of [38, 20, 5].filter(() => random.chance(0.5))) {
        await answerCard(sql, { userId, deckId: deck.id, id: card.id }, random.chance(0.8), daysAgo(days));
      }
    }
  }
  for (const [subject, topic, note] of words.mistakes.filter(() => random.chance(0.4))) {
    await addMistake(
      sql,
      { userId, id: randomUUID() },
      { subject, topic, note },
      daysAgo(random.between(1, 30)),
    );
  }
  if (random.chance(0.5)) {
    await saveMood(sql, userId, { moodLevel: random.between(2, 5), energyLevel: random.between(2, 5) }, now);
  }
  for (const title of words.milestones.filter(() => random.chance(0.5))) {
    await addMilestone(
      sql,
      { userId, id: randomUUID() },
      {
        title,
        description: null,
        occurredOn: tehranDayKeyPlus(now, -random.between(10, 300)),
        category: random.of(milestoneCategories).value,
        linkUrl: null,
        isPinned: false,
        isPublic: true,
      },
    );
  }
}

async function plan(sql: Sql, userId: string, random: SeededRandom, now: Date) {
  for (const title of words.todos.filter(() => random.chance(0.6))) {
    const dueDate = tehranDayKeyPlus(now, random.between(-3, 6));
    const priority = random.of(['Low', 'Medium', 'High'] as const);
    const todo = await addTodo(sql, { userId, id: randomUUID() }, { title, dueDate, priority });
    if (random.chance(0.4)) await completeTodo(sql, userId, { id: todo.id, complete: true }, now);
  }
  for (const title of words.events.filter(() => random.chance(0.6))) {
    const start = tehranDayStart(tehranDayKeyPlus(now, random.between(-10, 14))).getTime();
    const startAt = new Date(start + random.between(8, 20) * HOUR_MS);
    const event = {
      title,
      startAt,
      endAt: new Date(startAt.getTime() + random.between(1, 2) * HOUR_MS),
      isAllDay: false,
      activityType: random.of(actTypes),
      reminderMinutes: 15 as const,
      color: random.of(evColors),
    };
    await addEvent(sql, { userId, id: randomUUID() }, event, now);
  }
}
