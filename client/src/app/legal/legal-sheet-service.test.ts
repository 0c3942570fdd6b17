/*
 * Checks which addresses change the open document, on a service built without TestBed as it
 * injects nothing.
 */
import { expect, test } from 'vitest';
import { LegalSheetService } from './legal-sheet-service';

test('opens legal documents at their clauses, and nothing else', () => {
  const service = new LegalSheetService();
  service.open('/terms#voice');
  const first = service.target();
  expect(first).toEqual({ key: 'terms', fragment: 'voice' });

  service.open('/terms#voice');
  expect(service.target()).toEqual(first);
  expect(service.target()).not.toBe(first); // or else nobody would notice

  // Paths must match exactly: a trailing slash or a query is enough to leave the open document as
  // it was.
  for (const other of ['/home', '/terms/', '/terms?tab=1#voice', '']) service.open(other);
  expect(service.target()).toEqual(first);

  // A bare "#" names no clause.
  service.open('/privacy#');
  expect(service.target()).toEqual({ key: 'privacy', fragment: null });
});
