/*
 * Turns two running values, the count of ended sessions and today's seconds, into single calls on
 * `wins`.
 */
import { effect, type Injector, untracked } from '@angular/core';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { StudyService } from './study-service';

export interface StudyWins {
  sessionEnded(seconds: number): void;
  /** The day's study has reached the daily goal while the app was open. */
  goalReached(): void;
}

/** Tells when study has gone well, from now on. */
export function watchStudyWins(injector: Injector, wins: StudyWins) {
  const study = injector.get(StudyService);
  const { dailyGoalMinutes } = injector.get(UserSettingsService);

  let known = study.sessionEnded();
  const lookAtSessions = () => {
    const ended = study.sessionEnded();
    if (ended === known) return;
    known = ended;
    // Untracked, so that signals read inside the callback do not make this effect run again.
    untracked(() => wins.sessionEnded(study.lastSessionSeconds()));
  };

  let before: number | null = null;
  const lookAtGoal = () => {
    const [seconds, goal] = [study.todaySeconds(), dailyGoalMinutes() * 60];
    const isReached = before !== null && seconds !== null && before < goal && seconds >= goal;
    // Remembered on every run, so a win is told once per crossing. A sign-out makes it null, and
    // the next total is then only a starting point.
    before = seconds;
    if (isReached) untracked(() => wins.goalReached());
  };

  // Bound to the given injector, the effects end when it is destroyed.
  effect(lookAtSessions, { injector });
  effect(lookAtGoal, { injector });
}
