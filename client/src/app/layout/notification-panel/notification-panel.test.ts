import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { expect, it, vi } from 'vitest';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NotificationPanel } from './notification-panel';

it('says that there is nothing only when the server has said so', async () => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideHttpClientTesting(), provideRouter([])],
  });
  const panel = TestBed.createComponent(NotificationPanel);
  const text = () => (panel.nativeElement as HTMLElement).textContent;
  TestBed.inject(NotificationCenterService).togglePanel();
  panel.detectChanges();
  expect(text()).toContain('در حال بارگذاری');

  const list = await vi.waitFor(() =>
    TestBed.inject(HttpTestingController).expectOne(({ url }) => url.endsWith('/notifications')),
  );
  await panel.whenStable();
  expect(text()).toContain('در حال بارگذاری');
  list.flush({ success: true, data: [] });
  await panel.whenStable();
  await vi.waitFor(() => expect(text()).toContain('اعلانی نداری'));
});
