import { type HttpContext, HttpContextToken } from '@angular/common/http';
import { Injectable } from '@angular/core';

/** Tells one session from the next, for whatever must not outlast it. */
@Injectable({ providedIn: 'root' })
export class CurrentSession {
  private ending = new AbortController();

  /** Aborted when somebody signs out or in. The time before a sign-in has one too. */
  get signal(): AbortSignal {
    return this.ending.signal;
  }

  replace() {
    const { ending } = this;
    this.ending = new AbortController();
    ending.abort();
  }

  /** Of a request: the one in which it was asked, which may be over when it is sent. */
  of(context: HttpContext): AbortSignal {
    return context.get(ASKED_IN) ?? this.signal;
  }
}

export const ASKED_IN = new HttpContextToken<AbortSignal | null>(() => null);
