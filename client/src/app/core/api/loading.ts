import { computed, effect, inject, linkedSignal, type Signal, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { Observable, Subscription } from 'rxjs';
import { AuthSessionService } from '../session/auth-session-service';
import { whenLineIsBack } from '../phone/when-line-is-back';
import { errorMessage, isLineFailure, isUnauthorized, networkErrorText } from './error-message';
import { RunningEdits } from './running-edits';

/** What a section shows: its placeholder, the error with a retry, that there is nothing yet, or its content. */
export type SectionPhase = 'loading' | 'error' | 'empty' | 'ready';

export interface Loading<T> {
  /** Undefined until the first answer. Kept while the same question is asked again. */
  data: Signal<T | undefined>;
  phase: Signal<SectionPhase>;
  /** The sentence about the last question's failure. Empty only without one. */
  error: Signal<string>;
  /** The failure itself, for those who must tell a 404 from others. */
  failure: Signal<unknown>;
  /** The data is old, as the last reload failed. */
  stale: Signal<boolean>;
  /** A question is on its way, the first or a later one. */
  busy: Signal<boolean>;
  reload: () => void;
  /**
   * Changes what is here by what the student has just done. An answer that was on its way is asked for again, and so
   * is one that failed and left nothing here to change.
   */
  change: (edit: (data: T) => T) => void;
  /** Takes what the server has just said elsewhere, such as the answer to a save, in place of any older answer. */
  set: (data: T) => void;
}

export interface LoadingOptions<Question, T> {
  /** Plain data, read as a signal: a new question drops the old data. Nothing is asked while it is undefined. */
  question?: () => Question | undefined;
  ask: (question: Question) => Observable<T>;
  /** By default null and empty lists. */
  isEmpty?: (data: T) => boolean;
  /** Asks nothing before the first `reload`. */
  lazy?: boolean;
  /**
   * Of what may be changed: loads again at each of these, such as `revalidation` or `StudyChanges.changes`, and after the
   * line has lost anything, which may have been the answer to a change.
   */
  reloadOn?: Observable<unknown>;
  /** The sentence for failures that have none of their own. */
  fallback?: string;
}

interface Topic<Question> {
  /** Differs from one sign-in to the next. */
  visit: object;
  text: string;
  question: Question;
}

/**
 * Loads what a screen shows: `loading({ question: () => this.day(), ask: day => this.ask('GET /days/:day', …) })`.
 * Only the newest question's answer counts, and nothing survives a sign-out. What a bad line loses is asked again when
 * that is good. Make it where you may inject.
 */
export function loading<T, Question = true>(options: LoadingOptions<Question, T>): Loading<T> {
  const { question = () => true as Question, ask, isEmpty = isBlank, lazy, reloadOn, fallback } = options;
  const visit = currentVisit();
  const edits = inject(RunningEdits);
  const topic = computed<Topic<Question> | undefined>(
    () => {
      const [now, current] = [visit(), question()];
      return now && current !== undefined
        ? { visit: now, text: JSON.stringify(current), question: current }
        : undefined;
    },
    { equal: (a, b) => a?.visit === b?.visit && a?.text === b?.text },
  );
  const round = signal(0);
  const asked = computed(() => {
    const current = topic();
    return current && (!lazy || round()) ? { topic: current, round: round() } : undefined;
  });
  const kept = signal<{ topic: object; data: T } | undefined>(undefined);
  const data = computed(() => (kept()?.topic === topic() ? kept()?.data : undefined));
  const settled = signal<{ asked: object; failure?: unknown } | undefined>(undefined);
  const busy = computed(() => !!asked() && asked() !== settled()?.asked);
  const failure = computed(() => (asked() && !busy() ? settled()?.failure : undefined));

  let running: Subscription | undefined;
  const take = (data: T) =>
    untracked(() => {
      const current = asked();
      if (!current) return;
      kept.set({ topic: current.topic, data });
      settled.set({ asked: current });
    });
  // Not a resource of Angular's, which would keep every test of a screen waiting for all of its answers.
  effect(onCleanup => {
    const current = asked();
    untracked(() => {
      if (!current || !busy()) return;
      const isNewest = () => current === untracked(asked);
      const request = ask(current.topic.question);
      running = (data() === undefined ? request : edits.askAfter(request)).subscribe({
        next: data => isNewest() && take(data),
        error: (failure: unknown) => isNewest() && settled.set({ asked: current, failure }),
      });
    });
    onCleanup(() => running?.unsubscribe());
  });

  const hasContent = computed(() => {
    const current = data();
    return current !== undefined && !isEmpty(current);
  });
  const phase = computed<SectionPhase>(() => {
    if (hasContent()) return 'ready';
    if (failure()) return 'error';
    return data() === undefined ? 'loading' : 'empty';
  });
  const reload = () => round.update(count => count + 1);
  reloadOn?.pipe(takeUntilDestroyed()).subscribe(() => untracked(asked) && reload());
  // Nobody knows whether a change was done whose answer was lost.
  whenLineIsBack(() => (wasLost(failure()) || (reloadOn && untracked(asked))) && reload());

  return {
    data,
    phase,
    error: computed(() => (failure() ? wordingOf(failure(), fallback) : '')),
    failure,
    stale: computed(() => hasContent() && !!failure()),
    busy,
    reload,
    change: edit =>
      untracked(() => {
        if (data() !== undefined) kept.update(old => old && { ...old, data: edit(old.data) });
        // An answer that is on its way may not know of the change, and nothing shows it while there is no data.
        if (busy() || (asked() && data() === undefined)) reload();
      }),
    set: data => {
      running?.unsubscribe();
      if (!untracked(asked)) reload();
      take(data);
    },
  };
}

/** Where a bad line has kept the session from being renewed, the server has answered 401. */
export const wasLost = (failure: unknown) => isLineFailure(failure) || isUnauthorized(failure);

export const wordingOf = (failure: unknown, fallback?: string) =>
  isUnauthorized(failure) ? networkErrorText : errorMessage(failure, fallback);

const isBlank = (data: unknown) => data === null || (Array.isArray(data) && !data.length);

/** One object for each sign-in, and for the time before the first. Null once the session has ended. */
function currentVisit() {
  const { user } = inject(AuthSessionService);
  return linkedSignal<string | undefined, object | null>({
    source: computed(() => user()?.id), // or each change of the student's own record would drop everything
    computation: (id, previous) => (id || !previous ? {} : null),
  });
}
