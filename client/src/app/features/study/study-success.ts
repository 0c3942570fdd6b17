/*
 * Watches the study signals with two effects and calls the handlers when a session ends or the
 * daily goal is crossed.
 */
import { effect, type Injector, untracked } from '@angular/core';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { StudyService } from './study-service';

export interface StudySuccessHandlers {
  sessionEnded(seconds: number): void;
  /** The day's study has reached the daily goal while the app was open. */
  goalReached(): void;
}

/** Tells when study has gone well, from now on. */
export function watchStudySuccess(injector: Injector, handlers: StudySuccessHandlers) {
  const study = injector.get(StudyService);
  const { dailyGoalMinutes } = injector.get(UserSettingsService);

  // Starts at the present count, so sessions that ended earlier are not reported.
  let known = study.sessionEnded();
  const lookAtSessions = () => {
    const ended = study.sessionEnded();
    if (ended === known) return;
    known = ended;
    untracked(() => handlers.sessionEnded(study.lastSessionSeconds()));
  };

  let before: number | null = null;
  const lookAtGoal = () => {
    const [seconds, goal] = [study.todaySeconds(), dailyGoalMinutes() * 60];
    // Needs a known total below the goal first: with a goal of 60 minutes, 3000 and then 3600
    // seconds calls, but a first total of 3600 does not. Lowering the goal beneath the last total
    // does not call either.
    const isReached = before !== null && seconds !== null && before < goal && seconds >= goal;
    before = seconds;
    if (isReached) untracked(() => handlers.goalReached());
  };

  effect(lookAtSessions, { injector });
  effect(lookAtGoal, { injector });
}
