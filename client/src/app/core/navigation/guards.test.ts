/*
 * Runs the navigation guards in a real router, with the services behind them replaced by fixed
 * answers. Each row of the table opens an address in a given situation and compares where the
 * router comes to rest, so chains of redirects are covered as a whole. The last test calls one
 * guard by itself, because it needs control over the time and over a late answer.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { convertToParamMap, provideRouter, Router, type Routes, type UrlTree } from '@angular/router';
import { type Observable, of, Subject } from 'rxjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { AppConfigService } from '../config/app-config-service';
import { defaultConfig } from '../config/default-config';
import { InstallService } from '../install/install-service';
import { PendingInviteService } from '../invites/pending-invite-service';
import { AuthSessionService } from '../session/auth-session-service';
import * as guards from './guards';
import { inviteLinkGuard, roomInviteLinkGuard } from './invite-guards';

@Component({ template: '', changeDetection: ChangeDetectionStrategy.OnPush })
class Screen {}

const screen = (path: string, canActivate: Routes[0]['canActivate'] = [], data = {}) => ({
  path,
  component: Screen,
  canActivate,
  data,
});
/**
 * The guards sit in the order in which their answers count: on home, maintenance wins over a
 * missing sign-in.
 */
const routes: Routes = [
  { ...screen('', [guards.landingGuard]), pathMatch: 'full' },
  screen('welcome', [guards.welcomeGuard]),
  screen('maintenance', [guards.maintenancePageGuard]),
  screen('home', [guards.maintenanceGuard, guards.authGuard]),
  screen('leaderboard', [guards.featureGuard], { feature: 'leaderboard' }),
  screen('rooms', [guards.featureGuard], { feature: 'studyRooms' }),
  screen('i/:code', [inviteLinkGuard]),
  screen('r/:code', [roomInviteLinkGuard]),
  screen('auth/login', [guards.softMaintenanceGuard, guards.guestGuard]),
  screen('auth/register'),
  screen('invite'),
];

/**
 * What is left out counts as false, so an empty object is a visitor in a browser who has not seen
 * the slides.
 */
interface Situation {
  signedIn?: boolean;
  installed?: boolean;
  slidesSeen?: boolean;
  maintenance?: boolean;
}
const member = { signedIn: true };
const known = { slidesSeen: true };

// Some rows pass through several guards. An installed app without a sign-in goes from / to /home,
// and from there to /welcome as the slides are unseen. Codes are cleaned and cut on the way:
// sara-12 becomes SARA12, twenty letters become the first twelve, and ---- leaves nothing, so the
// query is dropped.
test.each<[string, string, Situation]>([
  ['/', '/', {}],
  ['/', '/home', member],
  ['/', '/welcome', { installed: true }],
  ['/home', '/auth/login?returnUrl=%2Fhome', known],
  ['/welcome', '/auth/login', known],
  ['/auth/login?returnUrl=%2Frooms%3Fjoin%3DA', '/rooms?join=A', member],
  ['/home', '/maintenance', { maintenance: true }],
  ['/auth/login', '/maintenance', { maintenance: true }],
  ['/maintenance', '/home', member],
  ['/leaderboard', '/home', member], // switched off below
  ['/rooms', '/rooms', member], // not named by the server
  ['/i/sara-12', '/auth/register?ref=SARA12', {}],
  ['/i/----', '/auth/register', {}],
  ['/i/abcdefghijklmnopqrst', '/invite?code=ABCDEFGHIJKL', member],
  ['/i/----', '/invite', member],
  ['/r/room-7', '/rooms?join=ROOM7', member],
  ['/r/room-7', '/auth/login?returnUrl=%2Fr%2Froom-7', known],
])('%s leads to %s for %o', async (opened, reached, situation) => {
  const { signedIn = false, installed = false, slidesSeen = false, maintenance = false } = situation;
  // The flag for the slides outlives a test case, so each one starts from empty storage.
  localStorage.clear();
  if (slidesSeen) localStorage.setItem('ketavo_onboarding_seen', '1');
  // The features are replaced as a whole, not merged with the defaults. That leaves studyRooms
  // undefined, which the guard takes as switched on.
  const config = {
    ...defaultConfig,
    features: { leaderboard: false },
    maintenance: { enabled: maintenance, message: null },
  };
  TestBed.configureTestingModule({
    providers: [
      provideRouter(routes),
      { provide: AuthSessionService, useValue: { isAuthenticated: signal(signedIn) } },
      { provide: InstallService, useValue: { isInstalled: signal(installed) } },
      { provide: AppConfigService, useValue: { load: () => of(config) } },
      { provide: PendingInviteService, useValue: { resolve: (code: string) => of(code ? { code } : null) } },
    ],
  });
  const router = TestBed.inject(Router);
  await router.navigateByUrl(opened);
  // The soft maintenance guard starts a navigation of its own, which the awaited call does not
  // cover. One turn of the event loop lets it end before the address is read.
  await new Promise(resolve => setTimeout(resolve));
  expect(router.url).toBe(reached);
});

test('a visitor waits only so long to hear who invites, and may hear it later', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const friend = new Subject<null>();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: AuthSessionService, useValue: { isAuthenticated: signal(false) } },
      { provide: PendingInviteService, useValue: { resolve: () => friend } },
    ],
  });
  // The guard reads nothing but paramMap from the route and ignores the state, hence the bare
  // objects and casts.
  const link = { paramMap: convertToParamMap({ code: 'SARA12' }) };
  const ask = () => inviteLinkGuard(link as never, {} as never) as Observable<UrlTree>;
  const lead = vi.fn();
  TestBed.runInInjectionContext(ask).subscribe(tree => void lead(tree.toString()));
  // Exactly the guard's limit. The subject has not answered by then, so the sign-up opens without
  // a ref.
  vi.advanceTimersByTime(6000);
  expect(lead).toHaveBeenCalledWith('/auth/register');
  // The timeout ends only the guard's own wait. The lookup feeds a subject in between and stays
  // subscribed, so a late answer still arrives.
  expect(friend.observed).toBe(true);
});
