/*
 * Checks the coach's service against a faked server and, without one, the two functions that tidy
 * its lists. The status test follows a single service through a failure and an answer, so its
 * steps depend on their order.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { startApp } from '#app/core/session/testing/session-fixture';
import { cleanTavikFollowUps, cleanTavikSuggestions } from './clean-suggestions';
import { TavikApiService } from './tavik-api-service';

const STATUS = '/tavik/status';

it('asks for the status until it has been told, and then never again', async () => {
  const app = startApp();
  await app.begin();
  const coach = TestBed.inject(TavikApiService);
  coach.ensureStatus();
  // Swallowed, because the first request is still open.
  coach.ensureStatus();
  expect(coach.awaitsStatus()).toBe(true);
  await app.refuse(STATUS, 500);
  expect([coach.status(), coach.live(), coach.awaitsStatus(), app.asked(STATUS)]).toEqual([
    null,
    false,
    false,
    0,
  ]);
  // A failure leaves the status null and nothing in flight, so this call does ask again. The one
  // after the answer does not: { launched: false } is an object and therefore truthy, though the
  // coach isn't live.
  coach.ensureStatus();
  await app.answer(STATUS, { launched: false });
  coach.ensureStatus();
  expect([coach.status(), coach.live(), app.asked(STATUS)]).toEqual([{ launched: false }, false, 0]);
});

it('sends the last twelve messages', async () => {
  const app = startApp();
  await app.begin();
  const history = Array.from({ length: 15 }, (_, i) => ({ role: 'user' as const, content: String(i) }));
  TestBed.inject(TavikApiService).chat('یک', history).subscribe();
  const { request } = await app.next('/tavik/chat');
  // Of the messages '0' to '14', the last twelve are '3' to '14', the same as slice(3).
  expect(request.body).toEqual({ message: 'یک', history: history.slice(3) });
});

it('takes only what can be shown of what the server suggests', () => {
  const good = { id: 'a', text: ' یک ', category: 'quiz', source: 'server' };
  const bad = [null, 5, { ...good, id: 5 }, { ...good, id: '' }, { ...good, text: ' ' }];
  expect(cleanTavikSuggestions([...bad, good])).toEqual([
    { id: 'a', text: 'یک', category: 'other', source: 'library' },
  ]);
  // Repeated ids are not merged here, so ten equal entries still fill all eight places.
  expect(cleanTavikSuggestions(Array.from({ length: 10 }, () => good))).toHaveLength(8);
  expect(cleanTavikSuggestions({ items: [good] })).toEqual([]);
  expect(cleanTavikFollowUps([' a ', 'a', '', 5, 'b', 'c', 'd'])).toEqual(['a', 'b', 'c']);
});
