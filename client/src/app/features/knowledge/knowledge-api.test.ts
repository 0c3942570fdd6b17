/*
 * Tests the knowledge API over a faked HTTP backend, with the real repeat interceptor in place and
 * only analytics replaced by a spy. It covers which events are reported and when, the key sent
 * with an answer, and how search text ends up in the address.
 */
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { Observable } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { repeatInterceptor } from '#app/core/api/repeat-interceptor';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { KnowledgeApi } from './knowledge-api';

function start() {
  const track = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(withInterceptors([repeatInterceptor])),
      provideHttpClientTesting(),
      { provide: AnalyticsService, useValue: { track } },
    ],
  });
  return { track, api: TestBed.inject(KnowledgeApi), http: TestBed.inject(HttpTestingController) };
}

const card = { front: 'سوال', back: 'پاسخ' };

it.each<[string, (api: KnowledgeApi) => Observable<unknown>, unknown[]]>([
  ['a note', api => api.createNote({ title: 'حد', content: '' }), ['note_created', { subject: 'none' }]],
  [
    'a deck',
    api => api.createDeck({ name: 'لغت', subjectName: 'عربی' }),
    ['deck_created', { subject: 'عربی' }],
  ],
  ['a card', api => api.addCard('1', card), ['card_added']],
  ['an answer', api => api.recordAnswer('1', '2', false), ['card_reviewed', { result: 'wrong' }]],
])('reports %s once the server has it, and no refusal', (_, act, event) => {
  const { track, api, http } = start();
  act(api).subscribe({ error: () => undefined });
  // The refusal comes with HTTP status 200 and is told only by `success: false` in the body, so it
  // must be turned into an error before the tracking step.
  http.expectOne(() => true).flush({ success: false, message: 'نشد.' });
  expect(track).not.toHaveBeenCalled();
  act(api).subscribe();
  http.expectOne(() => true).flush({ success: true, data: {} });
  // Compares all calls of both tries: one event, with exactly these arguments.
  expect(track.mock.calls).toEqual([event]);
});

it('counts the same answer again after one whose reply was lost, as the card may be due anew', () => {
  const { api, http } = start();
  const answer = () => {
    api.recordAnswer('1', '2', false).subscribe({ error: () => undefined });
    const sent = http.expectOne(() => true);
    // A network failure, after which the client can't know whether the answer was counted.
    sent.error(new ProgressEvent('error'));
    return sent.request.headers.get('Idempotency-Key');
  };
  const [first, second] = [answer(), answer()];
  expect(first).toBeTruthy();
  // An equal key would mark the second answer as a repeat of the first.
  expect(second).not.toBe(first);
});

// Undefined and empty text leave the parameter out, while spaces alone are still sent. A typed
// plus becomes %2B, because a bare one stands for a space.
it.each([
  [undefined, ''],
  ['', ''],
  ['  ', '?search=++'],
  ['a&b+c', '?search=a%26b%2Bc'],
])('sends the search "%s" as it was typed', (typed, query) => {
  const { api, http } = start();
  api.getNotes(undefined, typed).subscribe();
  const { url } = http.expectOne(() => true).request;
  expect(url.slice(url.indexOf('/notes'))).toBe(`/notes${query}`);
});
