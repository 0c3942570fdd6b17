import { ApplicationRef, createComponent, Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest';
import { startApp } from '#app/core/session/testing/session-fixture';
import { TavikComposer } from './tavik-composer';
import { TavikChatStore } from './tavik-chat-store';
import { TavikStarterSuggestions } from './tavik-starter-suggestions';

const CHAT = '/tavik/chat';
const SUGGESTIONS = '/tavik/suggestions';

beforeEach(() => {
  localStorage.clear();
  document.documentElement.dataset['motion'] = 'reduced'; // replies show at once
});
afterEach(() => {
  vi.restoreAllMocks();
  delete document.documentElement.dataset['motion'];
});

async function startChat() {
  const app = startApp();
  await app.begin();
  const store = TestBed.runInInjectionContext(() => new TavikChatStore());
  /** What is asked next, and what it is answered. */
  const answer = async (reply: string | null, followUps: string[] = []) => {
    const request = await app.next(CHAT);
    request.flush({ success: true, data: reply === null ? null : { reply, followUps } });
    return request.request.body as { message: string; history: { content: string }[]; suggestionId?: string };
  };
  const seen = () =>
    store.messages().map(({ content, state }) => (state === 'ok' ? content : `${state}: ${content}`));
  return { ...app, store, answer, seen };
}

it('sends what was answered before along with each question', async () => {
  const { store, answer, seen, refuse } = await startChat();
  store.send(' یک ');
  store.send('busy');
  expect(await answer('۱', ['بعدی'])).toEqual({ message: 'یک', history: [] });
  expect(store.followUps()).toEqual(['بعدی']);
  store.send('دو');
  expect(store.followUps()).toEqual([]);
  await refuse(CHAT, 502, 'Tavik.ProviderUnavailable');
  expect(store.messages().at(-1)).toMatchObject({ state: 'failed', retryable: true });
  expect(store.lastQuestionId()).toBeNull();
  store.send('سه');
  expect((await answer('۳')).history.map(({ content }) => content)).toEqual(['یک', '۱']);
  store.retry(store.messages()[2]!.id);
  expect((await answer('۲')).history.map(({ content }) => content)).toEqual(['یک', '۱']);
  expect(seen()).toEqual(['یک', '۱', 'دو', 'سه', '۳', '۲']);
  await vi.waitFor(() => expect(store.announcement()).toBe('۲'));
});

it('cancelling marks the question that was waiting, wherever it stands', async () => {
  const { store, answer, refuse, seen } = await startChat();
  store.send('یک');
  await refuse(CHAT, 500);
  store.send('دو');
  await answer('۲');
  store.retry(store.messages()[0]!.id);
  store.cancel();
  expect(seen()).toEqual(['failed: یک', 'دو', '۲']);
  expect(store.busy()).toBe(false);
});

it('an edit replaces the last question and its answer, a follow-up deletes nothing', async () => {
  const { store, answer, seen } = await startChat();
  store.send('یک');
  await answer('۱', ['بعدی']);
  store.edit();
  expect(store.draft()).toBe('یک');
  store.sendFollowUp('بعدی');
  await answer('۲');
  expect(seen()).toEqual(['یک', '۱', 'بعدی', '۲']);
  store.edit();
  store.send('بهتر');
  expect((await answer('۳')).history).toHaveLength(2);
  expect(seen()).toEqual(['یک', '۱', 'بهتر', '۳']);
  store.regenerate();
  await answer('۴');
  expect(seen()).toEqual(['یک', '۱', 'بهتر', '۴']);
});

test.each([
  [{ success: true, data: null }, 'پاسخی نرسید.', true],
  [{ success: true, data: { reply: 5 } }, 'پاسخی نرسید.', true],
  [{ success: false }, 'پاسخی نرسید.', true],
  [{ success: false, errorCode: 'Tavik.NotLaunched' }, 'تاویک هنوز فعال نشده است.', false],
])('an answer of %j is a failure', async (reply, reason, retryable) => {
  const { store, next } = await startChat();
  store.send('یک');
  (await next(CHAT)).flush(reply);
  expect(store.messages()).toMatchObject([{ state: 'failed', reason, retryable }]);
  expect(store.busy()).toBe(false);
});

it('reveals a reply word by word in a time that fits its length', async () => {
  delete document.documentElement.dataset['motion'];
  let now = 0;
  let paint: FrameRequestCallback | undefined;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation(next => ((paint = next), 1));
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const { store, answer, seen } = await startChat();
  const reply = 'سلام '.repeat(20); // 100 letters, so 900 ms
  store.send('یک');
  await answer(reply);
  now = 450;
  paint!(now);
  expect(seen()[1]).toBe(`writing: ${'سلام '.repeat(11).trimEnd()}`);
  now = 900;
  paint!(now);
  expect(seen()[1]).toBe(reply);
  vi.unstubAllGlobals();
});

it('empties the field also after a message that was pasted and sent at once', async () => {
  const { store } = await startChat();
  const page = TestBed.inject(ApplicationRef);
  const view = createComponent(TavikComposer, {
    environmentInjector: page.injector,
    elementInjector: Injector.create({ providers: [{ provide: TavikChatStore, useValue: store }] }),
  });
  page.attachView(view.hostView);
  await page.whenStable();
  const field = (view.location.nativeElement as HTMLElement).querySelector('textarea')!;
  field.value = 'سلام';
  field.dispatchEvent(new Event('input'));
  store.send();
  await page.whenStable();
  expect(store.messages()).toMatchObject([{ content: 'سلام' }]);
  expect(field.value).toBe('');
});

it('shows the last starters at once, and never those of another user', async () => {
  const app = startApp();
  await app.begin();
  const chip = (text: string) => ({ id: text, text, category: 'quiz' });
  const starters = TestBed.inject(TavikStarterSuggestions);
  const texts = () => starters.chips().map(({ text }) => text);
  starters.load();
  expect(starters.loading()).toBe(true);
  await app.answer(SUGGESTIONS, [chip('یک'), { id: 5, text: 'بد' }]);
  starters.load();
  expect([texts(), app.asked(SUGGESTIONS)]).toEqual([['یک'], 0]);

  const again = startApp();
  await again.begin();
  const restarted = TestBed.inject(TavikStarterSuggestions);
  restarted.load();
  expect(restarted.chips()).toHaveLength(1);
  const late = await again.next(SUGGESTIONS);
  await again.session.signOut();
  expect(Object.keys(localStorage).filter(key => key.startsWith('ketavo_tavik'))).toEqual([]);
  late.flush({ success: true, data: [chip('دیر')] });
  expect(restarted.chips()).toEqual([]);
});

it('offers its own starters where the server has none to give, but none before the launch', async () => {
  for (const [code, count] of [
    ['System.Unexpected', 3],
    ['Tavik.NotLaunched', 0],
  ] as const) {
    const app = startApp();
    await app.begin();
    const starters = TestBed.inject(TavikStarterSuggestions);
    starters.load();
    await app.refuse(SUGGESTIONS, 500, code);
    expect(starters.chips()).toHaveLength(count);
  }
});
