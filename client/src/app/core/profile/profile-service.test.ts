/*
 * Runs ProfileService against Angular's testing backend and checks which addresses it asks for and
 * when it asks for the presets again. Requests are matched by how their address ends, so the
 * server's base address doesn't matter.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { ProfileService } from './profile-service';

it('sends what an address cannot hold encoded, and asks for the presets until it has them', () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const profiles = TestBed.inject(ProfileService);
  const http = TestBed.inject(HttpTestingController);
  // expectOne throws unless exactly one open request fits, so each use is a check in itself.
  const sent = (part: string) => http.expectOne(({ urlWithParams }) => urlWithParams.endsWith(part));

  profiles.getPublicUserByHandle('sara karimi/..').subscribe();
  sent('/public/users/sara%20karimi%2F..');
  profiles.getTimeline('7').subscribe();
  sent('/users/7/timeline?take=20');
  profiles.getTimeline('7', '2026-05-01.3', 5).subscribe();
  sent('/users/7/timeline?take=5&cursor=2026-05-01.3');

  const presets = { covers: [], avatars: [], accentColors: ['#2563EB'] };
  // An answer without success arrives as an error and must not be kept; the handler stops it from
  // being reported as unhandled.
  profiles.getPresets().subscribe({ error: () => undefined });
  sent('/presets').flush({ success: false, data: null });
  profiles.getPresets().subscribe();
  sent('/presets').flush({ success: true, data: presets });
  let answer: unknown;
  // Kept presets arrive during subscribe, so `answer` can be read at once, and verify shows that
  // no third request went out.
  profiles.getPresets().subscribe(given => (answer = given));
  expect(answer).toEqual(presets);
  http.verify();
});
