/*
 * Keeps one conversation in signals and takes each question through it. `send`, `retry` and
 * `regenerate` end in `ask`, which sends the question with the turns before it; the response goes
 * on to `show`, which reveals it bit by bit, or to `fail`, which marks the question. `_waiting`
 * covers the time until the response, a message in state 'writing' the time of the reveal, and
 * both together make `busy`, which keeps a second request from starting. The other signals are
 * written here and handed out read-only, while `draft` can be set from outside.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import type { Subscription } from 'rxjs';
import type { TavikChatTurn, TavikSuggestion } from '#contract/tavik';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { errorCodeOf, errorMessage } from '#app/core/api/error-message';
import { TavikApiService } from '#app/features/tavik/tavik-api-service';
import { plainReply } from './plain-reply';
import { revealReply } from './reveal-reply';

export interface TavikChatMessage {
  id: string;
  role: 'user' | 'assistant';
  content: string;
  /** The coach's answer is "writing" while it is revealed; a question has "failed" without an answer. */
  state: 'ok' | 'writing' | 'failed';
  /** Why a question has failed. */
  reason?: string;
  retryable?: boolean;
  followUps?: string[];
  suggestionId?: string;
}

const CHAT_DRAFT_LIMIT = 1000;
/** After these the same question would fail again. */
const NON_RETRYABLE = new Set(['Tavik.NotLaunched', 'Tavik.MessageRequired', 'Tavik.MessageTooLong']);

let count = 0;
/**
 * The counter keeps two ids apart that are made in the same millisecond.
 */
const newMessageId = () => `m${Date.now().toString(36)}${(count++).toString(36)}`;

/** One conversation with the coach. It lives as long as the page that provides it, and nowhere else. */
@Injectable()
export class TavikChatStore {
  private readonly api = inject(TavikApiService);
  private readonly analytics = inject(AnalyticsService);

  private readonly _messages = signal<TavikChatMessage[]>([]);
  private readonly _waiting = signal(false);
  private readonly _announcement = signal('');
  private readonly _editing = signal<string | null>(null);

  /** The oldest first. */
  readonly messages = this._messages.asReadonly();
  readonly draft = signal('');
  readonly limit = CHAT_DRAFT_LIMIT;
  /** Whether a question is on its way. */
  readonly waiting = this._waiting.asReadonly();
  /** For screen readers. */
  readonly announcement = this._announcement.asReadonly();
  /** The question that the draft will replace. */
  readonly editing = this._editing.asReadonly();

  /**
   * There is one at most, as nothing is asked while `busy`.
   */
  readonly writing = computed(() => this.messages().find(({ state }) => state === 'writing') ?? null);
  readonly busy = computed(() => this.waiting() || this.writing() !== null);
  readonly tooLong = computed(() => this.draft().length > this.limit);
  readonly canSend = computed(() => !this.busy() && !this.tooLong() && this.draft().trim() !== '');

  /**
   * Null while an answer is being written, and also when the last message is a question, whether
   * it waits or has failed.
   */
  private readonly lastAnswer = computed(() => {
    const last = this.messages().at(-1);
    return last?.role === 'assistant' && last.state === 'ok' ? last : null;
  });
  readonly followUps = computed(() => (this.busy() ? [] : (this.lastAnswer()?.followUps ?? [])));
  readonly lastAnswerId = computed(() => this.lastAnswer()?.id ?? null);
  /**
   * Looks past the answer to the question before it. A question that has failed gives null, so it
   * can't be edited, only retried.
   */
  readonly lastQuestionId = computed(() => {
    const question = this.messages().findLast(({ role }) => role === 'user');
    return !this.busy() && question?.state === 'ok' ? question.id : null;
  });

  private request?: Subscription;
  /** The question that waits for its answer. */
  private asked?: string;
  /**
   * `finish` puts the whole answer in place at once; `stop` just ends the animation and leaves the
   * message as it is.
   */
  private reveal: { finish(): void; stop(): void } | null = null;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  send(text = this.draft(), suggestion?: TavikSuggestion) {
    const content = text.trim();
    if (!content || content.length > this.limit || this.busy()) return;
    // Without an edit `editing` is null, which no id equals, so this is -1 and the whole
    // conversation is kept. When the edited question is at place 2 of 4, only messages 0 and 1
    // stay: its old answer goes with it.
    const edited = this.messages().findIndex(({ id }) => id === this.editing());
    const earlier = edited < 0 ? this.messages() : this.messages().slice(0, edited);
    this._editing.set(null);

    // The suggestion's id goes along only where the text sent is still the suggestion's own, apart
    // from spaces around it.
    const question: TavikChatMessage = {
      id: newMessageId(),
      role: 'user',
      content,
      state: 'ok',
      ...(suggestion?.text.trim() === content && { suggestionId: suggestion.id }),
    };
    this._messages.set([...earlier.map(withoutFollowUps), question]);
    this.draft.set('');
    this.ask(question);
  }

  sendSuggestion(suggestion: TavikSuggestion) {
    if (this.busy()) return;
    const { category, source, text } = suggestion;
    this.analytics.track(AnalyticsEvent.TavikSuggestionTapped, { category, source });
    this.send(text, suggestion);
  }

  sendFollowUp(text: string) {
    if (this.busy()) return;
    this.analytics.track(AnalyticsEvent.TavikFollowUpTapped);
    this._editing.set(null); // it follows the answer, which an edit would remove
    this.send(text);
  }

  cancel() {
    if (!this.waiting()) return;
    // Comes first, so that a late response can no longer reach `show` or `fail` and overwrite the
    // cancelled state.
    this.request?.unsubscribe();
    this._waiting.set(false);
    this.change(this.asked, { state: 'failed', reason: 'فرستادن را لغو کردی.' });
    this._announcement.set('لغو شد.');
  }

  showAll() {
    this.reveal?.finish();
  }

  retry(id: string) {
    const question = this.messages().find(message => message.id === id);
    if (question?.state !== 'failed' || this.busy()) return;
    // The question keeps its id and its place; what was noted about the failure must not outlive
    // the new try.
    const asked: TavikChatMessage = { ...question, state: 'ok' };
    delete asked.reason;
    delete asked.retryable;
    this._messages.update(all => all.map(message => (message.id === id ? asked : message)));
    this.ask(asked);
  }

  /**
   * Works only on a finished answer directly after its question. The answer is removed before
   * asking, and the question is sent again without its suggestion's id.
   */
  regenerate() {
    const question = this.messages().at(-2);
    if (this.busy() || !this.lastAnswerId() || question?.role !== 'user') return;
    this._messages.update(all => all.slice(0, -1));
    this.ask({ id: question.id, content: question.content });
  }

  /**
   * Changes nothing in the conversation yet: the old question and its answer are dropped when the
   * draft is sent, so `cancelEdit` has nothing to restore.
   */
  edit() {
    const question = this.messages().find(({ id }) => id === this.lastQuestionId());
    if (!question) return;
    this._editing.set(question.id);
    this.draft.set(question.content);
  }

  cancelEdit() {
    this._editing.set(null);
    this.draft.set('');
  }

  /**
   * `stop` has to come before the messages are emptied, or a running request could still add its
   * answer to the new conversation.
   */
  clear() {
    this.stop();
    this._messages.set([]);
    this._waiting.set(false);
    this._announcement.set('');
    this.cancelEdit();
  }

  private ask({ id, content, suggestionId }: Pick<TavikChatMessage, 'id' | 'content' | 'suggestionId'>) {
    const place = this.messages().findIndex(message => message.id === id);
    // Only what came before the question, without failed ones: if the first question failed and
    // the second was answered, a third is sent with the second and its answer.
    const history = this.messages()
      .slice(0, place)
      .filter(({ state }) => state === 'ok')
      .map((earlier): TavikChatTurn => ({ role: earlier.role, content: earlier.content }));
    this.asked = id;
    this._waiting.set(true);
    this._announcement.set('تاویک در حال نوشتن است.');
    this.request = this.api.chat(content, history, suggestionId).subscribe({
      next: answer => {
        if (answer) this.show(answer.reply, answer.followUps);
        else this.fail(id, 'پاسخی نرسید.', null);
      },
      error: (failure: unknown) => {
        // Angular reports a body it can't parse as an error with status 200. The server was
        // reached then, so the text doesn't blame the connection.
        const wasAnswered = failure instanceof HttpErrorResponse && failure.status === 200;
        const fallback = wasAnswered ? 'پاسخی نرسید.' : 'پاسخی نرسید. اتصالت را بررسی کن و دوباره بفرست.';
        this.fail(id, errorMessage(failure, fallback), errorCodeOf(failure));
      },
    });
  }

  private fail(id: string, reason: string, code: string | null) {
    this._waiting.set(false);
    // A failure whose code is not in the list may be tried again.
    this.change(id, { state: 'failed', reason, retryable: !NON_RETRYABLE.has(code ?? '') });
    this._announcement.set(reason);
  }

  private show(reply: string, followUps: string[]) {
    const id = newMessageId();
    // The empty message is added before `_waiting` falls, so `busy` has no gap in which another
    // question could be sent.
    this._messages.update(all => [
      ...all,
      { id, role: 'assistant', content: '', state: 'writing', followUps },
    ]);
    this._waiting.set(false);
    // Runs at the natural end of the reveal or earlier through `showAll`, where `stop` cancels the
    // frame that is still due. If nothing may move, `revealReply` calls it before returning null,
    // and `reveal` simply stays null.
    const finish = () => {
      this.reveal?.stop();
      this.reveal = null;
      this.change(id, { content: reply, state: 'ok' });
      void this.announce(id, reply);
    };
    const stop = revealReply(reply, part => this.change(id, { content: part }), finish);
    if (stop) this.reveal = { finish, stop };
  }

  /** Reads the finished answer out, unless the conversation has gone on since. */
  private async announce(id: string, reply: string) {
    // While this is awaited the student may ask again, regenerate or clear; `lastAnswerId` then
    // differs and the old answer isn't read out.
    const text = await plainReply(reply);
    if (this.lastAnswerId() === id) this._announcement.set(text);
  }

  /**
   * An id that is no longer in the list, or undefined, changes no message.
   */
  private change(id: string | undefined, changes: Partial<TavikChatMessage>) {
    this._messages.update(all =>
      all.map(message => (message.id === id ? { ...message, ...changes } : message)),
    );
  }

  private stop() {
    this.request?.unsubscribe();
    this.reveal?.stop();
    this.reveal = null;
  }
}

/**
 * Works on a copy, as the objects in the signal are not to be changed in place.
 */
function withoutFollowUps(message: TavikChatMessage): TavikChatMessage {
  const rest = { ...message };
  delete rest.followUps;
  return rest;
}
