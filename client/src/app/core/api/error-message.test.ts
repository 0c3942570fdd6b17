/*
 * Checks which sentence a user gets for a failed request, how field errors are sorted and how long
 * to wait after too many requests. Failures are built by hand, without any HTTP traffic.
 */
import { HttpErrorResponse, HttpHeaders } from '@angular/common/http';
import { expect, test } from 'vitest';
import { envelopeMessage, errorMessage, fieldErrors, formErrors, rateLimitInfo } from './error-message';
import { normalizeEnvelope } from './envelope';

const failure = (status: number, error: unknown = null, headers = {}) =>
  new HttpErrorResponse({ status, error, headers: new HttpHeaders(headers) });

/**
 * The texts for status 500 and 400. An unknown 507 borrows the first, while an unknown 418 gets
 * the general fallback.
 */
const BUSY = 'کتاوو الان مشکل دارد. کمی بعد دوباره امتحان کنید.';
const WRONG = 'اطلاعات واردشده درست نیست.';

test.each([
  ['a proxy’s own words', failure(500, { message: 'خراب شد.' }), BUSY],
  [
    'our server’s words',
    failure(503, { errorCode: 'System.Maintenance', message: 'برمی‌گردیم.' }),
    'برمی‌گردیم.',
  ],
  ['an unknown server error', failure(507), BUSY],
  ['an unknown refusal', failure(418), 'مشکلی پیش آمد. دوباره امتحان کنید.'],
  ['a message that is not Persian', failure(400, { message: 'Bad input' }), WRONG],
  ['markup', failure(400, { message: 'سلام <img src=x>' }), WRONG],
  ['a stack', failure(400, { message: 'خطا at Foo.Bar.baz(x)' }), WRONG],
  ['400 letters', failure(400, { message: 'ا'.repeat(400) }), 'ا'.repeat(400)],
  ['401 letters', failure(400, { message: 'ا'.repeat(401) }), WRONG],
  [
    'a known code instead of foreign words',
    failure(400, { message: 'Too long', errorCode: 'Tavik.MessageTooLong' }),
    'پیام خیلی بلند است. کوتاه‌ترش کن و دوباره بفرست.',
  ],
  [
    'the same detail twice',
    failure(400, { message: 'نشد.', errors: { a: ['کوتاه است.'], b: 'کوتاه است.' } }),
    'نشد. کوتاه است.',
  ],
  ['a name from the prototype as code', failure(400, { errorCode: 'constructor' }), WRONG],
])('words %s', (_, given, sentence) => {
  // A 5xx without a code is not taken for our server's, so its message is ignored even though it
  // is Persian.
  expect(errorMessage(given)).toBe(sentence);
});

test('reads field errors in both forms', () => {
  // `age` is no text and is dropped.
  const errors = { phone: ['یک', 'دو'], name: 'سه', age: 4 };
  expect(normalizeEnvelope({ errors }).errors).toEqual([
    { field: 'phone', message: 'یک' },
    { field: 'phone', message: 'دو' },
    { field: 'name', message: 'سه' },
  ]);
  // The first message of each field wins, and here the body of a 500 counts even without a code.
  expect(fieldErrors(failure(500, { errors }))).toEqual({ phone: 'یک', name: 'سه' });
  // Names match whatever their case, so `Phone` finds `phone`. `name` has no field in the form, so
  // its message becomes general.
  expect(formErrors({ success: false, errors }, { Phone: 'mobile' })).toEqual({
    fields: { mobile: 'یک' },
    general: 'سه',
  });
  expect(envelopeMessage(null, 'نشد')).toBe('نشد');
});

test.each([
  ['2.2', 3],
  ['99999', 3600],
  ['Wed, 21 Oct 2026 07:28:00 GMT', 5],
])('waits after a 429 with Retry-After %s', (header, seconds) => {
  // 2.2 is rounded up, 99999 is cut to an hour, and a date is not a number, which leaves the
  // default of 5.
  expect(rateLimitInfo(failure(429, null, { 'Retry-After': header }))?.seconds).toBe(seconds);
});
