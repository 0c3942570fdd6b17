import { computed, inject, Injectable, type OnDestroy, signal } from '@angular/core';
import { Subscription } from 'rxjs';
import type { MessagePreset, PresetCatalogue, RoomMessage } from '#contract/room-chat';
import { errorCodeOf, errorMessage } from '#app/core/api/error-message';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { RoomsApi } from '../rooms-api';
import { StudyRoomClient } from '../study-room-client';
import { presetCategoryLabel, quickMessageCopy } from './quick-message-copy';

const COOLDOWN_MS = 1_200;
const RATE_LIMIT_MS = 5_000;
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
}

/** The chat of one room, in which ready-made messages are sent. The room's page provides it. */
@Injectable()
export class QuickMessagesState implements OnDestroy {
  private readonly api = inject(RoomsApi);
  private readonly client = inject(StudyRoomClient);

  private readonly _roomId = signal<string | null>(null);
  private readonly _catalog = signal<PresetCatalogue | null>(null);
  private readonly _catalogLoading = signal(false);
  private readonly _catalogError = signal<string | null>(null);
  private readonly _confirmed = signal<RoomMessage[]>([]);
  private readonly _pending = signal<PendingMessage[]>([]);
  private readonly _historyLoading = signal(false);
  private readonly _historyError = signal<string | null>(null);
  private readonly _activeCategory = signal<string | null>(null);
  private readonly _announcement = signal('');
  private readonly _cooldownUntil = signal(0);
  private readonly _now = signal(Date.now());
  readonly roomId = this._roomId.asReadonly();
  readonly catalog = this._catalog.asReadonly();
  readonly catalogLoading = this._catalogLoading.asReadonly();
  readonly catalogError = this._catalogError.asReadonly();
  /** In the order of the room. */
  readonly confirmed = this._confirmed.asReadonly();
  readonly pending = this._pending.asReadonly();
  readonly historyLoading = this._historyLoading.asReadonly();
  readonly historyError = this._historyError.asReadonly();
  readonly activeCategory = this._activeCategory.asReadonly();
  /** The latest news for screen readers. */
  readonly announcement = this._announcement.asReadonly();
  readonly cooldownUntil = this._cooldownUntil.asReadonly();
  /** Refreshed only while sending is blocked. */
  readonly now = this._now.asReadonly();

  readonly onCooldown = computed(() => this.now() < this.cooldownUntil());
  /** In seconds. */
  readonly cooldownLeft = computed(() => Math.max(0, Math.ceil((this.cooldownUntil() - this.now()) / 1000)));
  readonly categories = computed(() => this.catalog()?.categories ?? []);
  readonly activePresets = computed(() => {
    const active = this.categories().find(({ id }) => id === this.activeCategory());
    return (active ?? this.categories()[0])?.messages ?? [];
  });
  readonly isEmpty = computed(
    () => !this.historyLoading() && !this.confirmed().length && !this.pending().length,
  );
  readonly categoryLabel = presetCategoryLabel;
  readonly copy = quickMessageCopy;

  /** Ends with the room: late answers of another one change nothing. */
  private bound = new Subscription();
  private historyRequest?: Subscription;
  private clock?: ReturnType<typeof setInterval>;
  private sent = 0;

  constructor() {
    whenLineIsBack(() => {
      if (this.catalogError()) this.loadCatalog();
      if (this.historyError()) this.loadHistory();
    });
  }

  bind(roomId: string) {
    if (roomId === this.roomId()) return;
    this.reset();
    this._roomId.set(roomId);
    this.bound = new Subscription();
    this.bound.add(
      this.client.quickMessage$.subscribe(message => message.roomId === roomId && this.confirm(message)),
    );
    this.bound.add(this.client.missed$.subscribe(() => this.catchUp()));
    this.loadCatalog();
    this.loadHistory();
  }

  unbind() {
    if (this.roomId() !== null) this.reset();
  }

  loadCatalog() {
    const roomId = this.roomId();
    if (roomId === null) return;
    this._catalogLoading.set(true);
    this._catalogError.set(null);
    const request = this.api.getPresets(roomId).subscribe({
      next: catalog => {
        this._catalogLoading.set(false);
        this._catalog.set(catalog);
        if (this.activeCategory() === null) this._activeCategory.set(catalog.categories[0]?.id ?? null);
      },
      error: (failure: unknown) => {
        this._catalogLoading.set(false);
        this._catalogError.set(errorMessage(failure, 'پیام‌های آماده در دسترس نیست.'));
      },
    });
    this.bound.add(request);
  }

  /** The latest messages. */
  loadHistory() {
    const roomId = this.roomId();
    if (roomId === null) return;
    this._historyLoading.set(true);
    this._historyError.set(null);
    this.historyRequest?.unsubscribe();
    this.historyRequest = this.api.getHistory(roomId).subscribe({
      next: ({ items }) => {
        this._historyLoading.set(false);
        this._confirmed.set(inOrder(items));
      },
      error: (failure: unknown) => {
        this._historyLoading.set(false);
        this._historyError.set(errorMessage(failure, 'پیام‌ها بارگذاری نشد.'));
      },
    });
    this.bound.add(this.historyRequest);
  }

  /** Asks for what was said before the room was joined. What is shown stays if that fails. */
  private catchUp() {
    if (this.historyLoading()) return this.loadHistory(); // its answer may be older
    this.historyRequest?.unsubscribe();
    this.historyRequest = this.api.getHistory(this.roomId()!).subscribe({
      next: ({ items }) => {
        const last = Math.max(0, ...items.map(({ sequence }) => sequence));
        this._historyError.set(null);
        // Newer ones came live while the answer was on its way.
        this._confirmed.update(shown =>
          inOrder([...items, ...shown.filter(({ sequence }) => sequence > last)]),
        );
      },
      error: () => undefined,
    });
    this.bound.add(this.historyRequest);
  }

  selectCategory(id: string) {
    this._activeCategory.set(id);
  }

  send({ id: presetId, text }: MessagePreset, senderId: string) {
    const roomId = this.roomId();
    if (roomId === null || this.onCooldown()) return;
    const now = Date.now();
    const localId = `local-${++this.sent}-${now}`;
    const createdAt = new Date(now).toISOString();
    this._pending.update(pending => [
      ...pending,
      { localId, presetId, text, senderId, status: 'sending', createdAt, error: null },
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
    const entry = this.pending().find(message => message.localId === localId);
    if (!entry) return;
    this.dismiss(localId);
    this._cooldownUntil.set(0);
    this.send({ id: entry.presetId, text: entry.text }, senderId);
  }

  dismiss(localId: string) {
    this._pending.update(pending => pending.filter(message => message.localId !== localId));
  }

  ngOnDestroy() {
    this.reset();
  }

  private judge(localId: string, failure: unknown) {
    const code = errorCodeOf(failure);
    if (code === 'RoomMessage.Duplicate') return this.settle(localId); // the room has it already
    if (code === 'RoomMessage.RateLimited') this.block(RATE_LIMIT_MS);
    if (code === 'RoomMessagePreset.Inactive') this.loadCatalog();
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
    this._confirmed.update(confirmed =>
      confirmed.some(({ messageId }) => messageId === message.messageId)
        ? confirmed
        : inOrder([...confirmed, message]),
    );
  }

  private block(ms: number) {
    this._cooldownUntil.set(Date.now() + ms);
    this._now.set(Date.now());
    this.clock ??= setInterval(() => {
      this._now.set(Date.now());
      if (!this.onCooldown()) this.stopClock();
    }, CLOCK_MS);
  }

  private stopClock() {
    clearInterval(this.clock);
    delete this.clock;
  }

  private reset() {
    this.bound.unsubscribe();
    this.stopClock();
    this._catalog.set(null);
    this._catalogLoading.set(false);
    this._catalogError.set(null);
    this._confirmed.set([]);
    this._pending.set([]);
    this._historyLoading.set(false);
    this._historyError.set(null);
    this._activeCategory.set(null);
    this._announcement.set('');
    this._cooldownUntil.set(0);
    this._roomId.set(null);
  }
}

const inOrder = (messages: RoomMessage[]) => [...messages].sort((a, b) => a.sequence - b.sequence);
