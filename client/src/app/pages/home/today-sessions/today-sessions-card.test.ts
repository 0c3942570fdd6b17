/*
 * Runs the card against a fake HTTP backend through one failed load and one retry. In the first
 * round the sessions answer but the activities break, so the alert must show and the empty-day
 * invitation must stay hidden. The button in the alert then asks for both again, and two empty
 * answers turn the pair around.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { expect, it } from 'vitest';
import { TodaySessionsCard } from './today-sessions-card';

it('says that a day could not be loaded instead of calling it empty', async () => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideHttpClientTesting(), provideRouter([])],
  });
  const http = TestBed.inject(HttpTestingController);
  const card = TestBed.createComponent(TodaySessionsCard);
  const element = card.nativeElement as HTMLElement;
  // `expectOne` throws unless exactly one open request matches, so the second round also proves
  // that both were asked again.
  const asked = (part: string) => http.expectOne(({ url }) => url.includes(part));
  // `closest` starts at the element itself, so `hidden` counts on it or on an ancestor.
  const looksEmpty = () => !element.querySelector('.empty')!.closest('[hidden]');

  await card.whenStable();
  asked('/study/sessions').flush({ success: true, data: { items: [] } });
  asked('/study/activities').error(new ProgressEvent('error'));
  await card.whenStable();
  expect([element.querySelector('[role=alert]') !== null, looksEmpty()]).toEqual([true, false]);

  element.querySelector<HTMLButtonElement>('[role=alert] button')!.click();
  await card.whenStable();
  asked('/study/sessions').flush({ success: true, data: { items: [] } });
  asked('/study/activities').flush({ success: true, data: [] });
  await card.whenStable();
  expect([element.querySelector('[role=alert]') !== null, looksEmpty()]).toEqual([false, true]);
});
