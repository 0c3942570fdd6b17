/*
 * Drives the follow inbox through the whole search page, with fake services whose replies the test
 * holds back. It presses the buttons as a student would, closes the inbox while two answers are on
 * their way, and only then lets the replies arrive. Both answers must still take effect, which
 * shows that the state belongs to the page and not to the inbox.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { NEVER, of, Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SocialService } from '#app/features/social/social-service';
import { Search } from '../search';

it('answers each request once, also when the inbox is closed meanwhile', async () => {
  // Each call is recorded with its open reply. Accepting and rejecting share the same fake, so a
  // second answer of either kind would show up here as one more entry.
  const asked: { id: string; reply: Subject<null> }[] = [];
  const answer = (id: string) => {
    const reply = new Subject<null>();
    asked.push({ id, reply });
    return reply;
  };
  // Id and name are the same word, so the labels of the buttons can be written down directly.
  const requests = ['sara', 'reza'].map(id => ({ requestId: id, followerId: id, fullName: id }));
  const social = {
    getPendingRequests: () => of(requests),
    acceptFollowRequest: answer,
    rejectFollowRequest: answer,
    // The lists of people never answer, so they add no rows or buttons of their own.
    getExploreUsers: () => NEVER,
    searchUsers: () => NEVER,
  };
  const toasts: string[] = [];
  const notifications = { items: signal([]), toast: (title: string) => toasts.push(title) };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: 'search', component: Search }]),
      { provide: SocialService, useValue: social },
      { provide: NotificationCenterService, useValue: notifications },
      { provide: AuthSessionService, useValue: { user: signal({ id: 'omid' }) } },
    ],
  });
  // The parameter needs no value: being there is enough for the page to open the inbox.
  const harness = await RouterTestingHarness.create('/search?requests');
  const page = harness.routeNativeElement!;
  // The exclamation mark only quiets the compiler. A button that isn't there comes back as
  // undefined, which the last check relies on.
  const button = (label: string) =>
    [...page.querySelectorAll('button')].find(each => each.getAttribute('aria-label') === label)!;
  const press = async (label: string) => {
    button(label).click();
    // Waits for the view to settle, so the next press meets the buttons as they are after this
    // one.
    await harness.fixture.whenStable();
  };
  await harness.fixture.whenStable();

  await press('تأیید درخواست sara');
  await press('تأیید درخواست reza');
  // The acceptance of sara is still unanswered, so this press must not lead to a third call.
  await press('رد درخواست sara');
  expect(asked.map(({ id }) => id)).toEqual(['sara', 'reza']);

  // Closes the inbox before any reply has come.
  await press('درخواست‌های دنبال کردن');
  for (const { reply } of asked) reply.next(null);
  await harness.fixture.whenStable();
  // With nobody waiting, the button of the inbox is gone too, and each acceptance gave one toast.
  expect([button('درخواست‌های دنبال کردن'), toasts.length]).toEqual([undefined, 2]);
});
