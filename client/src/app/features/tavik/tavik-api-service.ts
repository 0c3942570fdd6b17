import { computed, Injectable, signal } from '@angular/core';
import { map, type Observable } from 'rxjs';
import type {
  TavikChatReply,
  TavikChatTurn,
  TavikEndpoints,
  TavikStatus,
  TavikSuggestion,
} from '#contract/tavik';
import { serverApi } from '#app/core/api/server-api';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { cleanTavikFollowUps, cleanTavikSuggestions } from './clean-suggestions';

/** So many earlier messages go along with a question. */
const HISTORY = 12;
/** In ms: the coach may think for a minute. */
const ANSWER_TIMEOUT_MS = 75_000;

/** Asks the server's coach, and knows whether it is open to students yet. */
@Injectable({ providedIn: 'root' })
export class TavikApiService {
  private readonly ask = serverApi<TavikEndpoints>();

  private readonly _status = signal<TavikStatus | null>(null);
  /** Null until the server has told. It is asked once in a run of the app. */
  readonly status = this._status.asReadonly();
  readonly live = computed(() => this.status()?.launched === true);
  /** Whether it is still open what the status is; not after a failure, though it may be asked again. */
  readonly awaitsStatus = computed(() => !this.status() && !this.hasFailed());
  private readonly hasFailed = signal(false);
  private isAsking = false;
  private wasAsked = false;

  constructor() {
    whenLineIsBack(() => this.wasAsked && this.ensureStatus());
  }

  ensureStatus() {
    if (this.isAsking || this.status()) return;
    this.isAsking = this.wasAsked = true;
    this.ask('GET /tavik/status').subscribe({
      next: status => {
        this.isAsking = false;
        this._status.set(status);
      },
      error: () => {
        this.isAsking = false;
        this.hasFailed.set(true);
      },
    });
  }

  suggestions(): Observable<TavikSuggestion[]> {
    return this.ask('GET /tavik/suggestions').pipe(map(cleanTavikSuggestions));
  }

  /** Null where the server's answer holds none. */
  chat(message: string, history: TavikChatTurn[], suggestionId?: string): Observable<TavikChatReply | null> {
    const body = { message, history: history.slice(-HISTORY), ...(suggestionId && { suggestionId }) };
    return this.ask('POST /tavik/chat', { body, timeout: ANSWER_TIMEOUT_MS }).pipe(
      map((data: Partial<TavikChatReply> | null) => {
        if (typeof data?.reply !== 'string') return null;
        return { reply: data.reply, followUps: cleanTavikFollowUps(data.followUps) };
      }),
    );
  }
}
