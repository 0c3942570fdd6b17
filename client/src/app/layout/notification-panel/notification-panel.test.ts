/*
 * Checks the notification panel against a fake HTTP backend: it shows loading until an answer
 * comes, an error with a retry button when the request is lost, and the empty text only after a
 * successful empty answer.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideServiceWorker } from '@angular/service-worker';
import { expect, it, vi } from 'vitest';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NotificationPanel } from './notification-panel';

it('says that there is nothing only when the server has said so, and offers to try again when it has not', async () => {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([]),
      provideServiceWorker('', { enabled: false }),
    ],
  });
  const panel = TestBed.createComponent(NotificationPanel);
  TestBed.inject(NotificationCenterService).togglePanel();
  panel.detectChanges();
  const element = panel.nativeElement as HTMLElement;
  // Looks for the text in what the user could see: matches inside a hidden element don't count.
  const shows = (part: string) =>
    [...element.querySelectorAll('p, b, button')].some(
      each => each.textContent.includes(part) && !each.closest('[hidden]'),
    );
  // The request goes out some time after the panel opens, and expectOne throws until it is there,
  // so waitFor keeps trying. A match also takes the request off the open ones, which lets the
  // second call find the retry alone.
  const asked = () =>
    vi.waitFor(() =>
      TestBed.inject(HttpTestingController).expectOne(({ url }) => url.endsWith('/notifications?limit=30')),
    );
  expect(shows('در حال بارگذاری')).toBe(true);

  const lost = await asked();
  await panel.whenStable();
  // The request is caught but unanswered here, so the panel must still say that it is loading.
  expect(shows('در حال بارگذاری')).toBe(true);
  lost.error(new ProgressEvent('error'));
  await vi.waitFor(() => expect(shows('دوباره تلاش کن')).toBe(true));
  expect(shows('اعلانی نداری')).toBe(false);

  [...element.querySelectorAll('button')].find(each => each.textContent === 'دوباره تلاش کن')!.click();
  (await asked()).flush({ success: true, data: [] });
  await vi.waitFor(() => expect(shows('اعلانی نداری')).toBe(true));
});
