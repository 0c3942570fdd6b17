/*
 * Turns reports from the app into calls of the outside service's global function. `watch` starts
 * the loading after a delay; until the script runs, calls wait in a queue of limited length, which
 * is sent in order once it does. If the start fails, the queue is thrown away and later calls are
 * ignored, as 'given up' is a state without a way back. Callers needn't know the state, since
 * reports pass through `call`, which decides.
 */
import { inject, Injectable, Injector, runInInjectionContext } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { UserRole } from '#contract/rules/user';
import { buildInfo, environment } from '../environment';
import { storage } from '../storage';
import type { AnalyticsEvent } from './analytics-event';
import type { AnalyticsWindow } from './analytics-script';
import { AnalyticsTag, type AnalyticsTags } from './analytics-tag';
import { normalizeRoutePath } from './normalize-route-path';
import { platformName } from './platform-name';

/** What analytics may know of a user. */
export interface IdentifiedUser {
  id: string;
  username?: string | null;
  firstName?: string | null;
  role: UserRole;
}

/** What the outside service is asked, in its own words. */
type Call =
  | ['identify', id: string, session: undefined, page: undefined, name: string]
  | ['set', AnalyticsTag, string]
  | ['event', AnalyticsEvent]
  | ['upgrade', reason: string];

const START_DELAY = 3000;
const MAX_WAITING = 100;
const SCRIPT_ID = 'clarity-script';
const OPT_IN_KEY = 'ketavo_clarity';

/** Reports to the outside analytics service, and gives it up for this page run when it can't be reached. */
@Injectable({ providedIn: 'root' })
export class AnalyticsService {
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
  private state: 'idle' | 'starting' | 'running' | 'given up' = 'idle';
  private waiting: Call[] = [];
  /**
   * The id last reported, so that repeated calls for the same user send nothing.
   */
  private identified?: string;

  /** Called once, when the app starts. */
  watch() {
    if (!this.isEnabled()) return;
    this.scheduleStart();
    this.setTag(AnalyticsTag.Platform, platformName());
    this.setTag(AnalyticsTag.AppVersion, buildInfo.version);
    this.router.events.subscribe(event => {
      if (!(event instanceof NavigationEnd)) return;
      this.setTag(AnalyticsTag.Route, normalizeRoutePath(event.urlAfterRedirects));
    });
  }

  identify(user: IdentifiedUser | null) {
    if (!user || this.state === 'given up' || user.id === this.identified) return;
    this.identified = user.id;
    // `||` rather than `??`, as a name of mere spaces trims to '' and has to fall through to the
    // next one.
    const name = user.username?.trim() || user.firstName?.trim() || 'کاربر';
    this.call('identify', user.id, undefined, undefined, name);
    this.setTag(AnalyticsTag.Audience, 'member');
    // A role that the enum has no name for is sent as it is.
    this.setTag(AnalyticsTag.Role, UserRole[user.role] ?? user.role);
  }

  clearIdentity() {
    // Without this, the same user signing in again would be taken as already known and stay tagged
    // as a guest.
    delete this.identified;
    this.setTag(AnalyticsTag.Audience, 'guest');
  }

  /** An empty value is left out. */
  setTag(tag: AnalyticsTag, value: string | number | null | undefined) {
    if (value != null && value !== '') this.call('set', tag, String(value));
  }

  track(event: AnalyticsEvent, tags: AnalyticsTags = {}) {
    for (const [tag, value] of Object.entries(tags)) this.setTag(tag as AnalyticsTag, value);
    this.call('event', event);
  }

  /** Asks for a closer look at this visit. */
  upgrade(reason: string) {
    this.call('upgrade', reason);
  }

  private isEnabled(): boolean {
    const { projectId, enabled } = environment.clarity;
    // Where the environment has it off, a device can still opt in, but not without a project.
    return projectId !== '' && (enabled || storage.read(OPT_IN_KEY) === 'on');
  }

  private scheduleStart() {
    if (this.state !== 'idle') return;
    this.state = 'starting';
    setTimeout(() => void this.start(), START_DELAY);
  }

  private async start() {
    try {
      const { startAnalytics } = await import('./analytics-script');
      // The context has to be given anew, as none is left after the `await` above and
      // `startAnalytics` injects the breaker.
      await runInInjectionContext(this.injector, () => startAnalytics(SCRIPT_ID));
    } catch {
      return this.giveUp();
    }
    this.state = 'running';
    // Runs without a pause after the change of state, so no newer call can overtake the waiting
    // ones.
    for (const call of this.waiting.splice(0)) send(call);
  }

  private giveUp() {
    this.state = 'given up';
    this.waiting = [];
    document.getElementById(SCRIPT_ID)?.remove();
    // Replaces the queueing function, which would go on collecting calls that nobody fetches.
    (window as AnalyticsWindow).clarity = () => undefined;
  }

  private call(...call: Call) {
    // Asked here too, as reports may come in although `watch` returned early. When the queue is
    // full, the newest call is dropped.
    if (this.state === 'given up' || !this.isEnabled()) return;
    if (this.state === 'running') send(call);
    else if (this.waiting.length < MAX_WAITING) this.waiting.push(call);
  }
}

function send(call: Call) {
  try {
    (window as AnalyticsWindow).clarity?.(...call);
  } catch {
    // Its troubles are not ours.
  }
}
