/*
 * Keeps a running tally of activities in device storage and mirrors it in signals. The constructor
 * loads the stored state; `record` passes it through `recorded`, writes the result, publishes it
 * and, for some kinds, raises a moment. `watch` feeds `record` from study events and from a timer
 * on the active room, so those are counted only once it has been called.
 */
import { effect, inject, Injectable, Injector, signal } from '@angular/core';
import { DAY_MS } from '#contract/rules/tehran-day';
import { storage } from '#app/core/storage';
import { ratingRules } from '../rating/rating-rules';
import { ActiveRoomSession } from '../rooms/session/active-room-session';
import { watchStudySuccess } from '../study/study-success';
import {
  engagementDayKey,
  type EngagementKind,
  type EngagementState,
  parseEngagement,
  recorded,
} from './engagement-state';

const KEY = 'ketavo_engagement';
/** After these the student may be glad to be asked something. */
const momentKinds: EngagementKind[] = ['study', 'goal', 'task'];

export interface EngagementMoment {
  kind: EngagementKind;
  at: number;
  /** Rises with every moment of this run. */
  seq: number;
}

/** Counts on this device what the student has done with the app, and tells when something went well. */
@Injectable({ providedIn: 'root' })
export class EngagementTracker {
  private readonly injector = inject(Injector);
  private readonly _count = signal(0);
  private readonly _days = signal(0);
  private readonly _moment = signal<EngagementMoment | null>(null);
  readonly count = this._count.asReadonly();
  readonly days = this._days.asReadonly();
  readonly moment = this._moment.asReadonly();
  /** Null where the device keeps nothing, or nothing that can be read. */
  private state: EngagementState | null = null;
  private isWatching = false;

  constructor() {
    try {
      this.publish(parseEngagement(storage.read(KEY)));
    } catch {
      this.publish(null);
    }
  }

  record(kind: EngagementKind, now = Date.now()): boolean {
    const next = this.state && recorded(this.state, kind, now);
    if (!next) return false;
    // When the write fails the state becomes null: `count` and `days` fall to 0 and later
    // activities are refused above, so nothing is counted that a restart would forget.
    if (!this.keep(next)) {
      this.publish(null);
      return false;
    }
    if (momentKinds.includes(kind)) {
      // Comes after `keep`, so whoever reacts to the moment finds `count` and `days` already up to
      // date.
      this._moment.update(last => ({ kind, at: now, seq: (last?.seq ?? 0) + 1 }));
    }
    return true;
  }

  watch() {
    if (this.isWatching) return;
    this.isWatching = true;
    watchStudySuccess(this.injector, {
      sessionEnded: seconds => seconds >= ratingRules.minStudySeconds && this.record('study'),
      goalReached: () => this.record('goal'),
    });
    this.watchRoom();
  }

  /** One activity short of what the rating prompt waits for. */
  primeForTesting(now = Date.now()) {
    // With `minActivities` at 10, a count of 3 becomes 9, while 12 stays 12. The empty `last` lets
    // the next activity count at once, whatever its kind.
    const count = Math.max(ratingRules.minActivities - 1, this.count());
    this.keep({ count, days: [now - DAY_MS, now].map(engagementDayKey), last: {} });
  }

  private watchRoom() {
    const room = this.injector.get(ActiveRoomSession);
    const look = (onCleanup: (end: () => void) => void) => {
      // Read inside the effect, so a change of `isActive` runs `look` again, and the cleanup ends
      // the timer of a stay that was too short.
      if (!room.isActive()) return;
      const timer = setTimeout(
        () => room.isActive() && this.record('room'),
        ratingRules.minRoomStaySeconds * 1000,
      );
      onCleanup(() => clearTimeout(timer));
    };
    effect(look, { injector: this.injector });
  }

  private keep(state: EngagementState): boolean {
    const isKept = storage.write(KEY, JSON.stringify(state));
    if (isKept) this.publish(state);
    return isKept;
  }

  private publish(state: EngagementState | null) {
    this.state = state;
    this._count.set(state?.count ?? 0);
    this._days.set(state?.days.length ?? 0);
  }
}
