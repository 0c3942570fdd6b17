import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import type { CalendarEvent, CalendarEventRequest } from '#contract/calendar';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { CalendarStore } from '../calendar-store';
import { EventEditor } from './event-editor';

beforeEach(() => localStorage.clear());

it('stays open for what was changed while it was being saved', async () => {
  const sent: { body: CalendarEventRequest; id?: string | undefined; reply: Subject<CalendarEvent> }[] = [];
  const create = (body: CalendarEventRequest, id?: string) => {
    const reply = new Subject<CalendarEvent>();
    sent.push({ body, id, reply });
    return reply;
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: CalendarStore, useValue: { events: signal([]), create } },
      { provide: AuthSessionService, useValue: { user: signal({ id: 'sara' }) } },
    ],
  });
  const fixture = TestBed.createComponent(EventEditor);
  let isClosed = false;
  fixture.componentInstance.closed.subscribe(() => (isClosed = true));
  await fixture.whenStable();
  const type = async (name: string, text: string) => {
    const field = document.querySelector<HTMLInputElement>(name)!;
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await fixture.whenStable();
  };
  const save = async () => {
    document.querySelector('form')!.dispatchEvent(new Event('submit'));
    await fixture.whenStable();
  };
  const answer = (index: number) => {
    sent[index]!.reply.next({} as CalendarEvent);
    sent[index]!.reply.complete();
  };

  await type('input', 'آزمون');
  await save();
  await type('textarea', 'فصل سوم');
  answer(0);
  await fixture.whenStable();
  expect(isClosed).toBe(false);

  await save();
  expect([sent[1]!.body.notes, sent[1]!.id]).toEqual(['فصل سوم', sent[0]!.id]);
  answer(1);
  expect(isClosed).toBe(true);
});
