import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { Subject } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import type { CalendarEvent, CalendarEventRequest } from '#contract/calendar';
import { actTypes, evColors, remindOpts } from '#contract/rules/calendar-event';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { CalendarStore } from '../calendar-store';
import { EventEditor } from './event-editor';

/**
 * In the order of sending; a request carries an `id` only when it is an update.
 */
let sent: { body: CalendarEventRequest; id?: string; reply: Subject<CalendarEvent> }[];

beforeEach(() => {
  // Drafts stay on the device, so one test's typing could otherwise turn up in the next.
  localStorage.clear();
  sent = [];
  const send = (body: CalendarEventRequest, id?: string) => {
    sent.push({ body, ...(id && { id }), reply: new Subject() });
    return sent.at(-1)!.reply;
  };
  const store = {
    create: (body: CalendarEventRequest) => send(body),
    update: (id: string, body: CalendarEventRequest) => send(body, id),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: CalendarStore, useValue: store },
      { provide: AuthSessionService, useValue: { user: signal({ id: 'sara' }) } },
    ],
  });
});

async function openEditor(inputs: Record<string, unknown> = {}) {
  const fixture = TestBed.createComponent(EventEditor);
  // Inputs go in before the first render, because the editor reads them once in `ngOnInit`.
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
  // Searches the whole document and takes the first match, so one editor should be open at a time.
  const find = <T extends HTMLElement>(selector: string) => document.querySelector<T>(selector)!;
  const type = async (name: string, text: string) => {
    const field = find<HTMLInputElement>(name);
    field.value = text;
    // Setting `value` from code fires no event, so the form would not hear of it.
    field.dispatchEvent(new Event('input'));
    await fixture.whenStable();
  };
  const save = async () => {
    find('form').dispatchEvent(new Event('submit'));
    await fixture.whenStable();
  };
  return { fixture, find, type, save };
}

it('stays open for what was changed while it was being saved', async () => {
  const { fixture, type, save } = await openEditor();
  let isClosed = false;
  fixture.componentInstance.closed.subscribe(() => (isClosed = true));
  const answer = (index: number) => {
    sent[index]!.reply.next({ id: '1' } as CalendarEvent);
    sent[index]!.reply.complete();
  };

  await type('input', 'آزمون');
  await save();
  // Typed after the request has left and before its reply, so the first body lacks these notes.
  await type('textarea', 'فصل سوم');
  answer(0);
  await fixture.whenStable();
  expect(isClosed).toBe(false);

  await save();
  // The first reply made the event a stored one, so the second save updates id 1 instead of
  // creating another.
  expect(sent[1]).toMatchObject({ id: '1', body: { title: 'آزمون', notes: 'فصل سوم' } });
  answer(1);
  expect(isClosed).toBe(true);
});

it('comes back after a reload at its time, or at another hour if that was tapped', async () => {
  const at = (hour: number) => new Date(2026, 2, 10, hour);
  const { fixture, find, type } = await openEditor({ start: at(15), isHourChosen: true });
  await type('input', 'آزمون');
  find('#event-form .colors button:nth-child(3)').click();
  // The third entry of each select. For the type that is `actTypes[1]`, since an empty choice
  // comes first; the reminders have no such entry, hence `remindOpts[2]`.
  for (const select of fixture.debugElement.queryAll(By.css('select'))) {
    const element = select.nativeElement as HTMLSelectElement;
    element.selectedIndex = 2;
    element.dispatchEvent(new Event('change'));
  }
  await fixture.whenStable();
  // Destroyed without closing the form, so the draft is not discarded, as with a reload.
  fixture.destroy();

  const openAgain = async (hour: number, isHourChosen: boolean) => {
    const { fixture, save } = await openEditor({ start: at(hour), isHourChosen });
    await save();
    const { body, reply } = sent.at(-1)!;
    // A failed save leaves the draft in place, so the next opening can find it too.
    reply.error(new Error());
    fixture.destroy();
    return body;
  };
  const asTyped = {
    title: 'آزمون',
    color: evColors[2],
    activityType: actTypes[1],
    reminderMinutes: remindOpts[2].value,
  };
  // Opened at 9 without a tapped hour, the draft's 15:00 wins. With 20 tapped, the new time
  // replaces it and the other fields stay.
  expect(await openAgain(9, false)).toMatchObject({ ...asTyped, startAt: at(15), endAt: at(16) });
  expect(await openAgain(20, true)).toMatchObject({ ...asTyped, startAt: at(20), endAt: at(21) });
});
