import { HttpErrorResponse } from '@angular/common/http';
import { DestroyRef, inject, type Signal, signal } from '@angular/core';
import type { Observable, Subscription } from 'rxjs';
import { CurrentSession } from '../session/current-session';
import { errorMessage, formErrors, isNetworkError } from './error-message';

const SLOW_AFTER = 5000;

export interface SavingHandlers<T> {
  done?: (data: T) => void;
  /** Returns true when nothing is left to say about the failure. */
  failed?: (failure: unknown) => boolean | void;
  /** The sentence for failures that have none of their own. */
  fallback?: string;
  /** The form's names for the fields by which the server refuses them. */
  fields?: Record<string, string>;
}

export interface Saving {
  busy: Signal<boolean>;
  /** The sentence about the last failure, otherwise empty. */
  error: Signal<string>;
  /** What the server said about single fields, by the form's names. */
  fieldErrors: Signal<Partial<Record<string, string>>>;
  /** The last request got no answer: `retry` sends it again. */
  offline: Signal<boolean>;
  /** It has been running for 5 s. */
  slow: Signal<boolean>;
  /** Sends the request, unless one is running. */
  run: <T>(request: Observable<T>, handlers?: SavingHandlers<T>) => void;
  retry: () => void;
  /** For what must not be lost while a request is running: it is done when that is over. */
  whenIdle: (action: () => void) => void;
  fail: (error: string) => void;
  /** For every edit of the form: what was said about the old input goes away, or only about one of its fields. */
  clear: (field?: string) => void;
  /** Ends the running request, whose answer changes nothing any more. */
  cancel: () => void;
}

export interface SavingOptions {
  /** What to say without a network, in place of the usual sentence. */
  offlineError?: string;
}

/**
 * Sends what a form or a button saves, one request at a time, and knows what to show meanwhile. When its screen is
 * left the request still arrives, but nobody is told. What waits at the end of the session is dropped. Make it where
 * you may inject.
 */
export function saving({ offlineError }: SavingOptions = {}): Saving {
  const busy = signal(false);
  const error = signal('');
  const fieldErrors = signal<Partial<Record<string, string>>>({});
  const offline = signal(false);
  const slow = signal(false);
  const destroy = inject(DestroyRef);
  const session = inject(CurrentSession);
  let asked = session.signal;
  let running: Subscription | undefined;
  let slowTimer: ReturnType<typeof setTimeout> | undefined;
  let again: (() => void) | undefined;
  let waiting: (() => void) | undefined;

  function clear(field?: string) {
    if (field !== undefined) return fieldErrors.update(errors => ({ ...errors, [field]: undefined }));
    error.set('');
    fieldErrors.set({});
    offline.set(false);
    slow.set(false);
  }

  function settle() {
    busy.set(false);
    slow.set(false);
    clearTimeout(slowTimer);
  }

  function end(tell: () => void) {
    if (destroy.destroyed) return;
    settle();
    tell();
    const next = waiting;
    waiting = undefined;
    if (!asked.aborted) next?.();
  }

  function tellFailure(failure: unknown, { failed, fallback, fields }: SavingHandlers<never>) {
    offline.set(isNetworkError(failure));
    if (failed?.(failure)) return;
    if (offline() && offlineError) return error.set(offlineError);
    if (!fields) return error.set(errorMessage(failure, fallback));
    const told = formErrors(failure, fields, fallback);
    fieldErrors.set(told.fields);
    error.set(told.general);
  }

  function run<T>(request: Observable<T>, handlers: SavingHandlers<T> = {}) {
    if (busy()) return;
    asked = session.signal;
    again = () => run(request, handlers);
    clear();
    if (!navigator.onLine) return tellFailure(new HttpErrorResponse({ status: 0 }), handlers);
    busy.set(true);
    slowTimer = setTimeout(() => slow.set(true), SLOW_AFTER);
    running = request.subscribe({
      next: data => end(() => handlers.done?.(data)),
      error: (failure: unknown) => end(() => tellFailure(failure, handlers)),
    });
  }

  function cancel() {
    running?.unsubscribe();
    waiting = undefined;
    settle();
  }

  destroy.onDestroy(() => {
    waiting = undefined;
    clearTimeout(slowTimer);
  });

  return {
    busy: busy.asReadonly(),
    error: error.asReadonly(),
    fieldErrors: fieldErrors.asReadonly(),
    offline: offline.asReadonly(),
    slow: slow.asReadonly(),
    run,
    retry: () => asked.aborted || again?.(),
    whenIdle: action => {
      if (busy()) waiting = action;
      else action();
    },
    fail: text => error.set(text),
    clear,
    cancel,
  };
}
