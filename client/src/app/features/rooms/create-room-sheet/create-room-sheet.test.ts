/*
 * Drives the room form through the page as a student would, with Angular's testing controller in
 * place of the HTTP backend. Each test opens the sheet with or without a room, changes it by DOM
 * events and checks the request bodies and the outputs. The fixture and the controller are made
 * anew for each test. Afterwards verify() fails a test that leaves a request nobody expected.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RoomSummary } from '#contract/rooms';
import { CreateRoomSheet } from './create-room-sheet';

let fixture: ComponentFixture<CreateRoomSheet>;
let http: HttpTestingController;

/** The sheet lies at the end of the page. */
const find = <T extends HTMLElement>(selector: string) => document.querySelector<T>(selector)!;
const radios = (group: string) =>
  Array.from(document.querySelectorAll<HTMLButtonElement>(`[aria-label="${group}"] [role="radio"]`));
/**
 * Goes through the form's event and not the button, so save() itself has to refuse what can't be
 * sent.
 */
const submit = () => find('form').dispatchEvent(new Event('submit', { cancelable: true }));

function type(text: string) {
  const field = find<HTMLInputElement>('form input');
  field.value = text;
  field.dispatchEvent(new Event('input'));
  fixture.detectChanges();
}

async function open(room: RoomSummary | null = null) {
  // The room has to be set before the first change detection, as ngOnInit reads it once to make
  // the draft. The request for the options leaves there too.
  fixture.componentRef.setInput('room', room);
  fixture.detectChanges();
  const options = { icons: ['books', 'target'], palette: ['#2563EB'] };
  http.expectOne(({ url }) => url.endsWith('/rooms/options')).flush({ success: true, data: options });
  fixture.detectChanges();
  await fixture.whenStable();
}

beforeEach(() => {
  vi.stubGlobal('fetch', async () => new Response());
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  http = TestBed.inject(HttpTestingController);
  fixture = TestBed.createComponent(CreateRoomSheet);
});
afterEach(() => {
  fixture.destroy();
  http.verify();
  vi.unstubAllGlobals();
});

it('sends a new room once, and keeps the form when it was refused', async () => {
  const saved = vi.fn();
  fixture.componentInstance.saved.subscribe(saved);
  await open();
  // Blanks are trimmed to an empty title, so canSave is false and this submit sends nothing.
  type('   ');
  submit();
  type(' حسابان ');
  radios('آیکن اتاق')[1]!.click();
  find('[aria-label="دسترسی اتاق"]').dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight' }));
  submit();
  // The first request is still open, so this one is ignored; expectOne would fail on two.
  submit();
  const first = http.expectOne(({ method }) => method === 'POST');
  expect(first.request.body).toEqual({
    title: 'حسابان',
    description: null,
    capacity: 50,
    isPublic: false,
    visibility: 'Private',
    icon: 'target',
    accentColor: null,
    voiceEnabled: false,
    pttEnabled: false,
    e2eeEnabled: true,
  });
  first.flush({ success: false, message: 'اتاق زیاد ساخته‌اید.' }, { status: 409, statusText: 'Conflict' });
  fixture.detectChanges();
  expect([find('[role="alert"]').textContent, saved.mock.calls.length]).toEqual(['اتاق زیاد ساخته‌اید.', 0]);
  // Nothing was typed again, so this request shows that the refused form was kept.
  submit();
  http.expectOne(({ method }) => method === 'POST').flush({ success: true, data: {} });
  expect(saved).toHaveBeenCalledOnce();
});

it('stays open for what was typed while it was being saved', async () => {
  const saved = vi.fn();
  fixture.componentInstance.saved.subscribe(saved);
  await open();
  const send = (how: string) => {
    submit();
    return http.expectOne(({ method }) => method === how);
  };
  type('حسابان');
  const first = send('POST');
  // Now the draft differs from what was sent, so the success of the first request doesn't close
  // the sheet.
  type('حسابان ۲');
  first.flush({ success: true, data: { id: '1' } });
  expect(saved).not.toHaveBeenCalled();

  // The answer brought the id 1, so the next save changes that room with a PUT and doesn't make a
  // second one.
  const second = send('PUT');
  second.flush({ success: true, data: { id: '1' } });
  expect(second.request.url).toMatch(/rooms\/1$/);
  expect(second.request.body).toMatchObject({ title: 'حسابان ۲' });
  expect(saved).toHaveBeenCalledOnce();
});

it('tells of a room that was made when what was typed since is given up', async () => {
  const told: string[] = [];
  fixture.componentInstance.saved.subscribe(() => told.push('saved'));
  fixture.componentInstance.closed.subscribe(() => told.push('closed'));
  await open();
  type('حسابان');
  submit();
  type('حسابان ۲');
  http.expectOne(({ method }) => method === 'POST').flush({ success: true, data: {} });
  find('[aria-label="بستن"]').click();
  // Closing emits saved and not closed: the room exists, and the page has to show it although the
  // last title was given up.
  expect(told).toEqual(['saved']);
});

it('leaves alone what it offers no choice for, and push-to-talk ends with voice', async () => {
  await open({
    id: '7',
    displayTitle: '📚 کتابخانه',
    displayDescription: 'آرام',
    icon: null,
    accentColor: '#123456',
    capacity: 35,
    isPublic: true,
    voiceEnabled: true,
    pttEnabled: true,
  } as RoomSummary);
  // 35 is none of the offered capacities, so no radio is checked, yet the value has to come
  // through to the request unchanged.
  expect(radios('ظرفیت اتاق').some(radio => radio.ariaChecked === 'true')).toBe(false);
  find('[role="switch"]').click();
  submit();
  const { request } = http.expectOne(({ url }) => url.endsWith('/rooms/7'));
  // The room had push-to-talk on, but it is sent as voice && ptt, so switching voice off turns
  // both false.
  expect(request.body).toMatchObject({
    title: '📚 کتابخانه',
    description: 'آرام',
    capacity: 35,
    accentColor: '#123456',
    voiceEnabled: false,
    pttEnabled: false,
  });
});
