/*
 * Tests the mood feature from its plain functions to its components, with a faked server, user and
 * analytics. start() sets up the services and returns helpers that catch the expected requests,
 * which each test answers by hand. That lets a test change the user, the draft or the clock
 * between a question and its answer, where most of the rules checked here apply.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { dailyLineIndex } from './daily-line-index';
import { MoodApiService } from './mood-api-service';
import { buildMoodRequest, MoodDraft } from './mood-prompt/mood-draft';
import { MoodPrompt } from './mood-prompt/mood-prompt';
import { MoodSheet } from './mood-prompt/mood-sheet';
import { moodToneOf } from './mood-tone';
import { MoodToneStore } from './mood-tone-store';

const mood = (moodLevel: number, energyLevel = 3) => ({ moodLevel, energyLevel, notes: null });

function start() {
  const track = vi.fn();
  // A signal, so that a test can sign the student out or in while a request is open.
  const user = signal<{ id: string } | null>({ id: 'sara' });
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AnalyticsService, useValue: { track } },
      { provide: NotificationCenterService, useValue: {} },
      { provide: AuthSessionService, useValue: { user } },
    ],
  });
  const http = TestBed.inject(HttpTestingController);
  return {
    track,
    user,
    store: TestBed.inject(MoodToneStore),
    api: TestBed.inject(MoodApiService),
    asked: () => {
      // Effects that send requests run in a tick; without it there might be nothing to find yet.
      TestBed.tick();
      // Fails unless exactly one such request is open, so it also catches a question asked twice.
      return http.expectOne(({ url }) => url.endsWith('/mood/today'));
    },
    // The ending keeps this apart from the question for today, which ends in /mood/today.
    told: () => http.expectOne(({ url }) => url.endsWith('/mood')),
    nothingElse: () => {
      TestBed.tick();
      http.verify();
    },
  };
}

// Some tests stop the clock, and the next one should not inherit that.
afterEach(() => vi.useRealTimers());

it('hears from mood and energy in what voice to speak', () => {
  // One word per mood, one letter per energy, the first of the tone: mood 3 gives low for energy 1
  // and 2, then steady, so 'llsss'.
  const voices = [1, 2, 3, 4, 5].map(level =>
    [1, 2, 3, 4, 5].map(energy => moodToneOf(mood(level, energy))[0]).join(''),
  );
  expect(voices).toEqual(['lllll', 'lllll', 'llsss', 'sshhh', 'sshhh']);
});

it.each([
  ['2026-09-12', 'sessionSaved', 797593117],
  ['2026-09-12', 'emptyDay', 1337635227],
  ['2026-09-12', 'sessionStart', 798139384],
  ['2026-09-13', 'sessionSaved', 292034492],
] as const)('picks on %s for %s by %i', (day, context, index) => {
  // Without a zone the time is local, so the last minute still belongs to the given day wherever
  // the test runs.
  expect(dailyLineIndex(context, new Date(`${day}T23:59`))).toBe(index);
});

it('speaks neutrally until the mood is known, and follows what is told', () => {
  // The line depends on the date, so the day is fixed for the exact sentences below.
  vi.useFakeTimers({ now: new Date('2026-09-12T10:00') });
  const { store, asked, nothingElse } = start();
  store.load();
  // The first question is still open, so this call must send nothing; asked() would fail on two.
  store.load();
  expect(store.line('sessionSaved')).toBe('کارت خوب بود. ادامه بده.');
  asked().flush({ success: true, data: mood(3) });
  expect(store.line('sessionSaved')).toBe('خوب بود — روندت داره شکل می‌گیره. ادامه بده.');
  // Replaces the loaded entry without a request, and the tone turns from steady to high.
  store.adopt(mood(5));
  expect(store.line('sessionStart')).toBe('وقتشه. یه جلسه‌ی حسابی بزن.');
  // An adopted entry counts as loaded, so nothing more is asked.
  store.load();
  nothingElse();
});

it('asks anew for the next student, who sees nothing of the last one', () => {
  const { store, asked, user } = start();
  store.load();
  const late = asked();
  user.set(null);
  // The answer for the first student comes after the sign-out and must not be taken over.
  late.flush({ success: true, data: mood(5) });
  user.set({ id: 'reza' });
  store.load();
  expect(store.tone()).toBe('unknown');
  asked().flush({ success: true, data: mood(1) });
  expect(store.tone()).toBe('low');
  // Signing out alone must clear the tone, before anybody else signs in.
  user.set(null);
  expect(store.tone()).toBe('unknown');
});

it('remembers that the mood was told, but not for the student after', () => {
  const isKept = () => localStorage.getItem('ketavo_mood_logged_date') !== null;
  localStorage.clear();
  const { store, user, asked } = start();
  const screen = TestBed.createComponent(MoodPrompt);
  const late = asked();
  // The prompt was built for sara, so the answer that follows no longer belongs to its student.
  user.set(null);
  late.flush({ success: true, data: mood(5) });
  expect([isKept(), store.tone()]).toEqual([false, 'unknown']);
  // Removed first, so that only the new prompt asks when sara returns.
  screen.destroy();
  user.set({ id: 'sara' });
  TestBed.createComponent(MoodPrompt);
  asked().flush({ success: true, data: mood(5) });
  // Lets the effect of the prompt see the answer, mark the day and set the tone.
  TestBed.tick();
  expect([isKept(), store.tone()]).toEqual([true, 'high']);
});

it('is asked for again on the next day, also on a page that stays open', () => {
  vi.useFakeTimers({ now: new Date('2026-09-12T23:50') });
  localStorage.clear();
  const { asked } = start();
  const screen = TestBed.createComponent(MoodPrompt);
  const isAsked = () => {
    // The button appears or goes with a render, so one is made before looking.
    screen.detectChanges();
    return !!(screen.nativeElement as HTMLElement).querySelector('button');
  };
  asked().flush({ success: true, data: mood(5) });
  TestBed.tick();
  expect(isAsked()).toBe(false);
  // Eleven minutes from 23:50 lead to 00:01, when the stored date no longer matches.
  vi.advanceTimersByTime(11 * 60_000);
  // Null means nothing was told on the new day, so the button stays.
  asked().flush({ success: true, data: null });
  expect(isAsked()).toBe(true);
});

it('stays open for what was written while the mood was being saved', () => {
  const { told } = start();
  const sheet = TestBed.createComponent(MoodSheet);
  const draft = new MoodDraft();
  sheet.componentRef.setInput('draft', draft);
  draft.mood.set(4);
  const save = () => {
    // Brackets reach the protected members, which the template would otherwise use.
    sheet.componentInstance['save']();
    return told();
  };
  const answer = { success: true, data: mood(4) };
  const first = save();
  // Written between request and answer, so the draft's request is no longer the one that was sent.
  draft.note.set('خوابم کم بود');
  first.flush(answer);
  expect(sheet.componentInstance['leaving']()).toBe(false);
  // Nothing changes during this save, so its answer closes the sheet. The test looks at leaving,
  // as closed comes only after a delay.
  save().flush(answer);
  expect(sheet.componentInstance['leaving']()).toBe(true);
});

it('reports a mood only when the server has taken it', () => {
  const { api, told, track } = start();
  api.logMood(4, 2).subscribe({ error: () => undefined });
  const refused = told();
  expect(refused.request.body).toEqual({ moodLevel: 4, energyLevel: 2 });
  // The status is a good one, but success is false: that must reach the caller as an error and
  // skip the tracking.
  refused.flush({ success: false });
  expect(track).not.toHaveBeenCalled();
  api.logMood(4, 2, 'خوب').subscribe();
  told().flush({ success: true, data: mood(4, 2) });
  // One event for two attempts, with the levels and without the note.
  expect(track).toHaveBeenCalledExactlyOnceWith('mood_logged', { result: 'mood_4', source: 'energy_2' });
});

it('tells a mood once it is chosen, with the note cut to its length', () => {
  expect(buildMoodRequest(0, 3, '')).toBeUndefined();
  expect(buildMoodRequest(4, 3, '  ')).toEqual({ moodLevel: 4, energyLevel: 3 });
  // Trimmed, this is 199 letters, two spaces and one more letter, 202 in all. The cut loses the
  // last letter, and the second trim takes the spaces left at the end.
  const long = ` ${'ن'.repeat(199)}  و`;
  expect(buildMoodRequest(4, 3, long)?.notes).toBe('ن'.repeat(199));
});
