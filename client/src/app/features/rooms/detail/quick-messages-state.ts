/*
 * Keeps the chat of the bound room in signals: the ready-made messages, the confirmed ones and
 * those being sent. bind() sets the room id, on which the loaders and the per-room signals depend,
 * so another room starts empty and loads its own data. send() adds a pending entry, starts a
 * cooldown and asks the server. The answer or a live event then confirms the message, while a
 * failure marks the entry as failed so that it can be retried or dismissed.
 */
import { computed, inject, Injectable, linkedSignal, type OnDestroy, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { MessagePreset, RoomMessage } from '#contract/room-chat';
import { errorCodeOf, errorMessage } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { RoomsApi } from '../rooms-api';
import { StudyRoomClient } from '../study-room-client';
import { presetCategoryLabel, quickMessageCopy } from './quick-message-copy';

const COOLDOWN_MS = 1_200;
const RATE_LIMIT_MS = 5_000;
/**
 * How often the clock moves during a cooldown, which can therefore end late: one of 1200 ms ends
 * at the tick of 1500.
 */
const CLOCK_MS = 500;

/** What the student is sending, or could not send. */
export interface PendingMessage {
  localId: string;
  presetId: string;
  text: string;
  senderId: string;
  status: 'sending' | 'failed';
  createdAt: string;
  error: string | null;
  /** The latest message in the room before it. */
  after: number;
}

/** The chat of one room, in which ready-made messages are sent. The room's page provides it. */
@Injectable()
export class QuickMessagesState implements OnDestroy {
  private readonly api = inject(RoomsApi);
  private readonly client = inject(StudyRoomClient);

  private readonly _roomId = signal<string | null>(null);
  readonly roomId = this._roomId.asReadonly();
  readonly catalog = loading({
    question: () => this.roomId() ?? undefined,
    ask: id => this.api.getPresets(id),
    fallback: 'پیام‌های آماده در دسترس نیست.',
  });
  /** The latest messages. */
  readonly history = loading({
    question: () => this.roomId() ?? undefined,
    ask: id => this.api.getHistory(id),
    reloadOn: this.client.missed$,
    fallback: 'پیام‌ها بارگذاری نشد.',
  });
  private readonly _confirmed = linkedSignal<{ roomId: string | null; items?: RoomMessage[] }, RoomMessage[]>(
    {
      source: () => ({ roomId: this.roomId(), items: this.history.data()?.items }),
      // Merges a loaded history with what is shown. Within the range of the answer the answer
      // alone counts; newer messages stay, and older ones stay if they join on to it.
      computation: ({ roomId, items = [] }, before) => {
        const loaded = items.map(({ sequence }) => sequence);
        // With nothing loaded first is Infinity and last is 0, so what is shown in the same room
        // stays as it is.
        const [first, last] = [Math.min(...loaded), Math.max(0, ...loaded)];
        const shown = before?.source.roomId === roomId ? before.value : [];
        // With 2 to 4 loaded, a shown 1 is the direct neighbour and older messages stay. With 7
        // and 8 loaded and 5 the last one shown, 6 is missing and the older ones go.
        const isGapless = shown.some(({ sequence }) => sequence >= first - 1);
        const isKept = ({ sequence }: RoomMessage) => sequence > last || (isGapless && sequence < first);
        return inOrder([...items, ...shown.filter(isKept)]);
      },
    },
  );
  private readonly _pending = this.ofRoom<PendingMessage[]>([]);
  private readonly _activeCategory = this.ofRoom<string | null>(null);
  private readonly _announcement = this.ofRoom('');
  private readonly cooldownUntil = this.ofRoom(0);
  /** Refreshed only while sending is blocked. */
  private readonly now = signal(Date.now());
  /** In the order of the room. Another look at the latest ones takes none away, unless some between were missed. */
  readonly confirmed = this._confirmed.asReadonly();
  /** Whose answers were lost has failed, and yet the room may have it. */
  readonly pending = computed(() =>
    this._pending().filter(
      ({ status, senderId, presetId, after }) =>
        status === 'sending' ||
        !this.confirmed().some(
          message =>
            message.senderId === senderId && message.presetId === presetId && message.sequence > after,
        ),
    ),
  );
  readonly activeCategory = this._activeCategory.asReadonly();
  /** The latest news for screen readers. */
  readonly announcement = this._announcement.asReadonly();

  /**
   * Reads the signal and not the real time, so it changes when the clock ticks or a cooldown is
   * set.
   */
  readonly onCooldown = computed(() => this.now() < this.cooldownUntil());
  /** In seconds. */
  readonly cooldownLeft = computed(() => Math.max(0, Math.ceil((this.cooldownUntil() - this.now()) / 1000)));
  readonly categories = computed(() => this.catalog.data()?.categories ?? []);
  readonly activePresets = computed(() => {
    const active = this.categories().find(({ id }) => id === this.activeCategory());
    // If the catalogue no longer has the chosen category, the first one is used. The choice itself
    // is kept and counts again once the category is back.
    return (active ?? this.categories()[0])?.messages ?? [];
  });
  readonly isEmpty = computed(() => !this.confirmed().length && !this.pending().length);
  readonly categoryLabel = presetCategoryLabel;
  readonly copy = quickMessageCopy;

  private clock?: ReturnType<typeof setInterval>;
  private sent = 0;

  constructor() {
    // Events are checked against the room bound at that moment, as others may come on the same
    // stream. Subscribed in the constructor, because takeUntilDestroyed() needs an injection
    // context.
    this.client.quickMessage$
      .pipe(takeUntilDestroyed())
      .subscribe(message => message.roomId === this.roomId() && this.confirm(message));
  }

  bind(roomId: string) {
    this._roomId.set(roomId);
  }

  unbind() {
    this._roomId.set(null);
  }

  selectCategory(id: string) {
    this._activeCategory.set(id);
  }

  send({ id: presetId, text }: MessagePreset, senderId: string) {
    const roomId = this.roomId();
    if (roomId === null || this.onCooldown()) return;
    const now = Date.now();
    // The counter tells apart two messages sent within the same millisecond.
    const localId = `local-${++this.sent}-${now}`;
    const createdAt = new Date(now).toISOString();
    // Only a message after this one can prove that a failed sending arrived: with 3 as the latest,
    // the same preset from the same sender counts from 4 on. Before the history is loaded an old
    // message could be mistaken for it, so Infinity lets none match.
    const after = this.history.data() ? (this.confirmed().at(-1)?.sequence ?? 0) : Infinity;
    this._pending.update(pending => [
      ...pending,
      { localId, presetId, text, senderId, status: 'sending', createdAt, error: null, after },
    ]);
    this._announcement.set(quickMessageCopy.sending);
    this.block(COOLDOWN_MS);
    if (!navigator.onLine) return this.fail(localId, quickMessageCopy.offline);
    // It is sent also when the student leaves the room meanwhile.
    const whileHere = (act: () => void) => roomId === this.roomId() && act();
    this.api.sendPreset(roomId, presetId).subscribe({
      next: message =>
        whileHere(() => {
          this.settle(localId);
          this.confirm(message);
        }),
      error: (failure: unknown) => whileHere(() => this.judge(localId, failure)),
    });
  }

  retry(localId: string, senderId: string) {
    // Searched among the visible entries, so one that has turned out to be in the room isn't sent
    // again.
    const entry = this.pending().find(message => message.localId === localId);
    if (!entry) return;
    this.dismiss(localId);
    // During a cooldown send() would return at once, and the entry, already dismissed, would be
    // lost.
    this.cooldownUntil.set(0);
    this.send({ id: entry.presetId, text: entry.text }, senderId);
  }

  dismiss(localId: string) {
    this._pending.update(pending => pending.filter(message => message.localId !== localId));
  }

  ngOnDestroy() {
    this.stopClock();
  }

  /**
   * Decides what a refusal means for the entry: it is settled if the room has the message, and
   * otherwise it stays as failed with a text for the student.
   */
  private judge(localId: string, failure: unknown) {
    const code = errorCodeOf(failure);
    if (code === 'RoomMessage.Duplicate') return this.settle(localId); // the room has it already
    if (code === 'RoomMessage.RateLimited') this.block(RATE_LIMIT_MS);
    if (code === 'RoomMessagePreset.Inactive') this.catalog.reload();
    const fallback =
      code === 'RoomMessage.RateLimited'
        ? 'کمی آرام‌تر! چند لحظه صبر کنید و دوباره بفرستید.'
        : quickMessageCopy.failed;
    this.fail(localId, errorMessage(failure, fallback));
  }

  private settle(localId: string) {
    this.dismiss(localId);
    this._announcement.set(quickMessageCopy.sent);
  }

  private fail(localId: string, error: string) {
    this._pending.update(pending =>
      pending.map(message =>
        message.localId === localId ? { ...message, status: 'failed', error } : message,
      ),
    );
    this._announcement.set(`${quickMessageCopy.failed}. ${error}`);
  }

  /** The same message may come from the live connection and as an answer. */
  private confirm(message: RoomMessage) {
    // For a known message the same array is returned, so the signal doesn't change and nothing
    // that depends on it runs again.
    this._confirmed.update(confirmed =>
      confirmed.some(({ messageId }) => messageId === message.messageId)
        ? confirmed
        : inOrder([...confirmed, message]),
    );
  }

  private block(ms: number) {
    this.cooldownUntil.set(Date.now() + ms);
    // The clock stands still between cooldowns, so without this the time left would be counted
    // from an old moment.
    this.now.set(Date.now());
    // A running clock is kept when a cooldown is extended. A second interval would overwrite the
    // first handle, which could then no longer be cleared.
    this.clock ??= setInterval(() => {
      this.now.set(Date.now());
      if (!this.onCooldown()) this.stopClock();
    }, CLOCK_MS);
  }

  private stopClock() {
    clearInterval(this.clock);
    // block() starts a clock only while this field is empty, so clearing the interval alone would
    // prevent the next one.
    delete this.clock;
  }

  /** Begins anew with another room. */
  private ofRoom<T>(value: T) {
    // Can be written like any signal, and falls back to the first value when the room id changes.
    // Binding the same room again resets nothing.
    return linkedSignal({ source: this.roomId, computation: () => value });
  }
}

const inOrder = (messages: RoomMessage[]) => [...messages].sort((a, b) => a.sequence - b.sequence);
