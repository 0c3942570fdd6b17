/*
 * Runs the settings service against a fake server and answers its requests in a chosen order. The
 * tests hold requests back and answer them late, to show which answer decides the daily goal. They
 * also cover repeated asking, the end of a session and a server that cannot be reached.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import type { StudyPreferences } from '#contract/settings';
import { SignOutHooks } from '../session/sign-out-hooks';
import { UserSettingsService } from './user-settings-service';

let settings: UserSettingsService;
let http: HttpTestingController;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  settings = TestBed.inject(UserSettingsService);
  http = TestBed.inject(HttpTestingController);
});

const goal = (dailyGoalMinutes: number): StudyPreferences => ({
  pomodoroFocusMinutes: 25,
  pomodoroBreakMinutes: 5,
  dailyGoalMinutes,
});
/**
 * Expects exactly one open request and takes it off the list, so a second one sent meanwhile would
 * fail here.
 */
const asked = () => http.expectOne(({ url }) => url.endsWith('/identity/settings'));
const saved = () => http.expectOne(({ url }) => url.endsWith('/preferences/study'));
const reply = (minutes: number) => ({ success: true, data: { study: goal(minutes) } });

it('asks for the goal once, and again only after a failed request', () => {
  settings.ensureStudyPrefs();
  settings.ensureStudyPrefs();
  asked().error(new ProgressEvent('error'));
  // 180 is the goal shown while no answer has come.
  expect(settings.dailyGoalMinutes()).toBe(180);
  settings.ensureStudyPrefs();
  asked().flush(reply(90));
  settings.ensureStudyPrefs();
  // Fails if a request is still open, which proves that the last call sent none.
  http.verify();
});

it('a goal that was saved is not set back by what was asked before that', () => {
  settings.getSettings().subscribe();
  const late = asked();
  settings.updateStudy(goal(200)).subscribe();
  // Taken before the next save is sent, since two open saves would not match as one.
  const first = saved();
  settings.updateStudy(goal(240)).subscribe();
  const second = saved();
  settings.getSettings().subscribe();
  // This answer arrives while both saves are open, then the saves are confirmed in reverse order,
  // and the oldest request is answered last. The goal must still be 240, the value saved last.
  asked().flush(reply(120));
  second.flush({ success: true, data: null });
  first.flush({ success: true, data: null });
  late.flush(reply(120));
  expect(settings.dailyGoalMinutes()).toBe(240);
});

it('the next user on the device never sees the goal of the last one', () => {
  settings.updateStudy(goal(240)).subscribe();
  saved().flush({ success: true, data: null });
  settings.getSettings().subscribe();
  const late = asked();
  // Not awaited: run calls each hook before it returns, so the late answer meets a session that
  // has already ended.
  void TestBed.inject(SignOutHooks).run();
  late.flush(reply(240));
  expect(settings.dailyGoalMinutes()).toBe(180);
  settings.ensureStudyPrefs();
  asked().flush(reply(90));
  expect(settings.dailyGoalMinutes()).toBe(90);
});

it('an unreachable server has no version', () => {
  let version: unknown;
  settings.getServerVersion().subscribe(answer => (version = answer));
  http.expectOne(({ url }) => url.endsWith('/app/version')).error(new ProgressEvent('error'));
  expect(version).toBeNull();
});
