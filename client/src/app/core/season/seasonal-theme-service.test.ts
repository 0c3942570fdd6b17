/*
 * Runs the seasonal theme service against a scripted server and a fake clock, and checks when it
 * asks, what it remembers and which pictures it takes. The tests start the service, answer its
 * request, move the clock on and look at the signals. localStorage is the only thing that two
 * starts within a test share, so a second start stands for a reload.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { parseSeasonalTheme } from './parse-seasonal-theme';
import { SeasonalThemeService } from './seasonal-theme-service';

const NOW = new Date('2026-12-26T08:00:00Z');
/**
 * The device runs two minutes ahead of the `Date` header, so the service must arrive at a skew of
 * -120000 ms.
 */
const DEVICE_AHEAD = 120_000;
const picture = { url: '/a.svg', format: 'svg' };
const winter = {
  theme: 'winter',
  nextChangeAtUtc: new Date(NOW.getTime() + 600_000).toISOString(),
  assets: {
    'Occasion-Sizdah-StartButton-96x96': picture,
    'Occasion-Nowruz-StartButton-96x96': picture,
  },
};
const headers = { ETag: '"1"', Date: NOW.toUTCString() };
let server: HttpTestingController;

function start() {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  server = TestBed.inject(HttpTestingController);
  const seasons = TestBed.inject(SeasonalThemeService);
  seasons.watch();
  return seasons;
}
const request = () => server.expectOne(({ url }) => url.endsWith('/app/theme'));

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: NOW.getTime() + DEVICE_AHEAD });
});
afterEach(() => vi.useRealTimers());

it('changes on time, whatever the clock of the device says', () => {
  const seasons = start();
  request().flush({ success: true, data: winter }, { headers });
  expect(seasons.season()).toBe('winter');
  vi.advanceTimersByTime(600_000);
  // The change is due at this moment, but the timer adds 500 ms, so the request comes at 600500
  // ms.
  server.expectNone(() => true);
  vi.advanceTimersByTime(500);
  request().flush({ success: true, data: { theme: 'spring' } });
  expect(seasons.season()).toBe('spring');
});

it('wears the last copy at once, keeps it on 304, and asks without the tag where the tag is in the way', () => {
  start();
  request().flush({ success: true, data: winter }, { headers });
  const seasons = start();
  expect(seasons.season()).toBe('winter');
  const again = request();
  expect(again.request.headers.get('If-None-Match')).toBe('"1"');
  again.flush(null, { status: 304, statusText: 'Not Modified', headers });
  expect(seasons.season()).toBe('winter');

  vi.advanceTimersByTime(600_500);
  // A failure with status 0 after a request with a tag makes the service ask again at once, this
  // time without it.
  request().error(new ProgressEvent('error'));
  expect(request().request.headers.has('If-None-Match')).toBe(false);
});

it('shows nothing of a season while it is switched off', () => {
  const seasons = start();
  request().flush({ success: true, data: winter }, { headers });
  // Sizdah stands first in the assets, yet the order of `occasionBadges` decides.
  expect(seasons.occasion()?.occasion.id).toBe('nowruz');
  seasons.setEnabled(false);
  expect([seasons.season(), seasons.vars(), seasons.occasion()]).toEqual([null, null, null]);
  expect(start().enabled()).toBe(false);
});

it.each([
  ['a', picture, true],
  ['a'.repeat(121), picture, false],
  ['-a', picture, false],
  ['a', { ...picture, url: 'data:image/svg+xml,' }, false],
  ['a', { ...picture, format: 'bmp' }, false],
  ['__proto__x', picture, false],
])('takes a picture or not: %s %o', (key, asset, isTaken) => {
  const assets = parseSeasonalTheme({ assets: { [key]: asset } }, 'https://here.ir')?.assets ?? {};
  expect(Object.values(assets).map(({ url }) => url)).toEqual(isTaken ? ['https://here.ir/a.svg'] : []);
});
