/*
 * Tests how ActivityLogger stores the day pieces of a study block, and how it judges a piece that
 * the server refuses. HttpTestingController holds each request until the test answers it, which
 * makes the order of requests visible. Outcomes are gathered as they arrive, and ended tells
 * whether the stream has completed.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test } from 'vitest';
import { ActivitySource } from '#contract/rules/activity';
import { splitBlockByDay } from '#contract/rules/day-pieces';
import type { Activity } from '#contract/study';
import { ActivityLogger, type LogOutcome } from './activity-logger';
import { StudyService } from './study-service';

const at = (time: string) => new Date(`2026-03-10T${time}+03:30`);
/**
 * Gives a time shifted by some ms as a UTC string: after('10:20', -5000) is
 * 2026-03-10T06:49:55.000Z.
 */
const after = (time: string, ms: number) => new Date(at(time).getTime() + ms).toISOString();
const [piece] = splitBlockByDay({ start: at('10:20'), end: at('10:50'), minutes: 30 });
/**
 * An hour from 23:30 crosses midnight at +03:30, so it is split into two pieces on two dates.
 */
const [evening, night] = splitBlockByDay({
  start: at('23:30'),
  end: new Date(at('23:30').getTime() + 3_600_000),
  minutes: 60,
});
const fields = { activityType: 'learning' as const };
const edited = { id: '7' } as Activity;

let http: HttpTestingController;
let outcomes: LogOutcome[];
let ended: boolean;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  http = TestBed.inject(HttpTestingController);
  [outcomes, ended] = [[], false];
});

/**
 * Only the piece at position 0 gets notes; position is falsy there. A failure is expected as an
 * outcome and not as a stream error, so there is no error handler.
 */
function logAll(pieces: (typeof piece)[], edited?: Activity) {
  TestBed.inject(ActivityLogger)
    .logAll(
      pieces.map(each => each!),
      position => (position ? fields : { ...fields, notes: 'فصل دو' }),
      ActivitySource.Timer,
      edited,
    )
    .subscribe({ next: outcome => outcomes.push(outcome), complete: () => (ended = true) });
}

/**
 * The server's envelope: success can be false even where the HTTP status is 200.
 */
const reply = (data: unknown = null, success = true) => ({ success, data });
const refuse = (status: number) =>
  http.expectOne({ method: 'POST' }).flush(reply(null, false), { status, statusText: 'no' });
const stored = (startedAt?: string, endedAt?: string) => ({ id: '1', startedAt, endedAt });

test('sends one piece at a time, and the next only when the last is stored', () => {
  logAll([evening, night]);
  // expectOne throws if two requests match, so this also proves that the second piece is still
  // waiting.
  const first = http.expectOne({ method: 'POST' });
  expect(first.request.body).toEqual({
    activityType: 'learning',
    notes: 'فصل دو',
    durationMinutes: 30,
    date: '2026-03-10',
    startedAt: '2026-03-10T20:00:00.000Z',
    endedAt: '2026-03-10T20:29:59.999Z',
    source: 1,
  });
  first.flush(reply());
  const second = http.expectOne({ method: 'POST' });
  expect(second.request.body).not.toHaveProperty('notes');
  second.flush(reply());
  expect(outcomes.map(({ kind }) => kind)).toEqual(['saved', 'saved']);
  expect(ended).toBe(true);
});

test.each([
  ['itself, though its reply was lost', [stored(after('10:20', -5000), after('10:50', 4000))], 'saved'],
  [
    'itself beside another one',
    [stored(after('10:00', 0), after('10:21', 0)), stored(after('10:20', 0), after('10:50', 0))],
    'saved',
  ],
  ['nearly the same stretch', [stored(after('10:20', -5001), after('10:50', 0))], 'overlap'],
  ['an overlapping stretch', [stored(after('10:00', 0), after('10:30', 0))], 'overlap'],
  ['a stretch that ends where it begins', [stored(after('10:00', 0), after('10:20', 0))], 'failed'],
  ['an entry without times', [stored()], 'failed'],
])('finds %s on the day of a refused piece', (_, day, kind) => {
  logAll([piece, night]);
  refuse(409);
  // After a 409 the logger looks up what the day already holds. An entry whose start is 5000 ms
  // off still counts as the piece itself, one 5001 ms off is an overlap. The piece itself wins
  // even when an overlapping entry comes before it, and entries that merely touch do not overlap.
  http.expectOne(({ url }) => url.endsWith('/study/activities?date=2026-03-10')).flush(reply(day));
  expect(outcomes).toMatchObject([{ kind }]);
  // A piece found on the server counts as a change, just as if its own reply had arrived.
  expect(TestBed.inject(StudyService).changed()).toBe(kind === 'saved' ? 1 : 0);
  // Only a saved piece lets the night piece follow; after an overlap or a failure the stream
  // completes without sending it.
  if (kind === 'saved') http.expectOne({ method: 'POST' });
  else expect(ended).toBe(true);
  // expectOne has already taken the night's POST off the open requests, so it may stay unanswered
  // here; any further request would fail the test.
  http.verify();
});

test('asks for the day after a refusal only, and sends nothing more after a failure', () => {
  logAll([evening, night]);
  // A 500 ends the run without a look at the day, and the night piece is not sent.
  refuse(500);
  http.verify();
  expect(outcomes).toMatchObject([{ kind: 'failed', error: { status: 500 } }]);

  logAll([evening, night]);
  // Status 200 with success false is a refusal too, and this one does lead to the lookup.
  http.expectOne({ method: 'POST' }).flush(reply(null, false));
  http.expectOne({ method: 'GET' }).error(new ProgressEvent('error'));
  // When the lookup itself fails, the outcome carries the error of the refused POST, hence status
  // 200. The index is 1 because outcomes still holds the first run's failure.
  expect(outcomes[1]).toMatchObject({ kind: 'failed', error: { status: 200 } });
  http.verify();
});

test('lets the first piece take the place of an edited entry, and adds the others', () => {
  logAll([evening, night], edited);
  const update = http.expectOne({ method: 'PUT' });
  expect(update.request.url).toMatch(/\/study\/activities\/7$/);
  // An update leaves out the source, which a newly added piece does send.
  expect(update.request.body).not.toHaveProperty('source');
  update.flush(reply());
  http.expectOne({ method: 'POST' }).flush(reply());
  expect(outcomes.map(({ kind }) => kind)).toEqual(['saved', 'saved']);

  logAll([evening, night], edited);
  // A refused update is not looked up on its day, unlike a refused POST: verify() finds neither a
  // GET nor a POST for the second piece.
  http.expectOne({ method: 'PUT' }).flush(reply(null, false), { status: 409, statusText: 'no' });
  expect(outcomes.at(-1)?.kind).toBe('failed');
  http.verify();
});
