/*
 * Checks that the profile editor does not close over something typed while it was saving. The
 * services are replaced by stubs whose requests are Subjects, so the test can type between a save
 * and its answers.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import type { UserRecord } from '#contract/identity';
import { ProfileService } from '#app/core/profile/profile-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { sara } from '#app/core/session/testing/session-fixture';
import { ProfileEditor } from './profile-editor';

beforeEach(() => localStorage.clear());

it('stays open for what was changed while it was being saved', async () => {
  const replies: Subject<UserRecord>[] = [];
  const ask = () => {
    replies.push(new Subject());
    return replies.at(-1)!;
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: ProfileService, useValue: { updateProfile: ask, updatePrivacy: ask } },
      { provide: AuthSessionService, useValue: { user: signal(sara), updateUserCache: () => undefined } },
    ],
  });
  const fixture = TestBed.createComponent(ProfileEditor);
  fixture.componentRef.setInput('user', sara);
  let isClosed = false;
  fixture.componentInstance.closed.subscribe(() => (isClosed = true));
  await fixture.whenStable();
  const type = async (text: string) => {
    const field = document.querySelector<HTMLInputElement>('#ef-firstName')!;
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await fixture.whenStable();
  };
  const save = () => document.querySelector('#profile-form')!.dispatchEvent(new Event('submit'));
  const answer = async () => {
    // One value is enough, because the editor waits for the first one only; the Subject need not
    // complete.
    replies.at(-1)!.next(sara);
    await fixture.whenStable();
  };

  await type('سارا');
  save();
  // Typed after the save took its copy of the form. The two answers below are for the profile and
  // then the privacy request, and the newer name keeps the editor open.
  await type('سارینا');
  await answer();
  await answer();
  expect(isClosed).toBe(false);

  // Nothing is typed during this second round, so the same two answers now lead to closed.
  save();
  await answer();
  await answer();
  expect(isClosed).toBe(true);
});
