import { computed, inject, Injectable, signal } from '@angular/core';
import { AsyncSubject, catchError, of, tap, type Observable } from 'rxjs';
import type { NotificationEndpoints, PushedNotification } from '#contract/notifications';
import { networkErrorText } from '../api/error-texts';
import { serverApi } from '../api/server-api';
import { NativeBridgeService } from '../phone/native-bridge-service';
import { SignOutHooks } from '../session/sign-out-hooks';
import { afterPaint } from '../after-paint';
import { NotificationDedupe } from './notification-dedupe';
import { NotificationHub } from './notification-hub';
import type { NotificationItem, ToastTone } from './notification-item';
import { NotificationList, type Change } from './notification-list';

const LIST_SIZE = 30;
const SAME_TOAST_MS = 4_000;

type Answer<T> = Observable<T | null>;

/**
 * What the user is told: the list of notifications, how many are unread, and the one shown as a toast. The
 * requests are sent at once, also when nobody subscribes to their answer, which is null for a failed one.
 */
@Injectable({ providedIn: 'root' })
export class NotificationCenterService {
  private readonly ask = serverApi<NotificationEndpoints>();
  private readonly phone = inject(NativeBridgeService);
  private readonly dedupe = inject(NotificationDedupe);
  private readonly hub = inject(NotificationHub);
  private readonly list = new NotificationList();
  private readonly _loading = signal(false);
  private readonly _loadFailed = signal(false);
  private readonly _incoming = signal<NotificationItem | null>(null);
  private readonly _panelOpen = signal(false);

  readonly items = this.list.items;
  readonly unreadCount = this.list.unreadCount;
  readonly hasUnread = computed(() => this.unreadCount() > 0);
  readonly loading = this._loading.asReadonly();
  /** The last list that was asked for did not come. */
  readonly loadFailed = this._loadFailed.asReadonly();
  readonly connected = this.hub.connected;
  /** Shown as a toast. */
  readonly incoming = this._incoming.asReadonly();
  readonly panelOpen = this._panelOpen.asReadonly();

  /** Changes when the session ends: answers to what was asked before are dropped. */
  private visit = {};
  private newestLoad = {};
  private lastToast = { key: '', at: 0 };
  private cancelOpening?: () => void;

  constructor() {
    inject(SignOutHooks).register(() => {
      this.dismissIncoming();
      return this.disconnect();
    });
  }

  load(size = LIST_SIZE): Answer<NotificationItem[]> {
    const asked = this.list.now();
    const load = (this.newestLoad = {});
    this._loading.set(true);
    return this.send(this.ask('GET /notifications', { query: { limit: size } }), items => {
      if (load !== this.newestLoad) return;
      this._loading.set(false);
      this._loadFailed.set(!items);
      if (!items) return;
      const isWhole = items.length < size;
      this.list.replace(items, isWhole, asked);
      if (!isWhole) this.refreshUnreadCount();
    });
  }

  refreshUnreadCount(): Answer<number> {
    const asked = this.list.now();
    return this.send(this.ask('GET /notifications/unread-count'), count => {
      if (count !== null) this.takeCount(count, asked === this.list.now());
    });
  }

  markRead(id: string): Answer<number> {
    if (this.items().some(item => item.id === id && item.isRead)) return of(null);
    return this.edit(this.list.markRead(id), this.ask('PUT /notifications/:id/read', { path: { id } }));
  }

  markAllRead(): Answer<number> {
    return this.edit(this.list.markAllRead(), this.ask('PUT /notifications/read-all'));
  }

  remove(id: string): Answer<number> {
    return this.edit(this.list.remove(id), this.ask('DELETE /notifications/:id', { path: { id } }));
  }

  togglePanel() {
    this.cancelOpening?.();
    this._panelOpen.update(open => !open);
    // A long list would hold up the panel's own coming.
    if (this.panelOpen()) this.cancelOpening = afterPaint(() => this.load());
  }

  closePanel() {
    this.cancelOpening?.();
    this._panelOpen.set(false);
  }

  dismissIncoming() {
    this._incoming.set(null);
  }

  /** Shows a word of the app itself, in place of any toast still shown. */
  toast(title: string, body = '', tone: ToastTone = 'info') {
    if (body === networkErrorText && (!this.phone.online() || this.phone.weak())) return; // a banner says it
    const now = Date.now();
    const key = `${title}|${body}`;
    if (key === this.lastToast.key && now - this.lastToast.at < SAME_TOAST_MS) return;
    this.lastToast = { key, at: now };
    this._incoming.set({
      id: `local-${now}-${Math.random().toString(36).slice(2, 8)}`,
      type: 'local',
      title,
      body,
      isRead: true,
      createdAt: new Date(now).toISOString(),
      actionUrl: null,
      local: true,
      tone,
    });
  }

  /** Listens for new notifications until the session ends. */
  connect(): Promise<void> {
    return this.hub.connect({
      arrived: event => this.receive(event),
      missedSome: () => this.load(),
      cameBack: () => (this.panelOpen() || this.loadFailed() ? this.load() : this.refreshUnreadCount()),
    });
  }

  async disconnect() {
    this.visit = {};
    this._loading.set(false);
    this._loadFailed.set(false);
    this.list.clear();
    this.closePanel();
    this._incoming.update(item => (item?.local ? item : null));
    await this.hub.disconnect();
  }

  private receive({ unreadCount, ...item }: PushedNotification) {
    this.list.arrive(item);
    if (!this.list.isBusy()) this.setCount(unreadCount);
    if (this.dedupe.claim(item.id)) this._incoming.set(item);
  }

  /** The change shows already. It is taken back when the server does not make it. */
  private edit(change: Change, request: Observable<number>): Answer<number> {
    const asked = this.list.now();
    return this.send(request, count => {
      const isNewest = asked === this.list.now();
      if (count !== null) this.list.confirm(change);
      else this.list.undo(change);
      if (count !== null || !isNewest) this.takeCount(count ?? 0, isNewest);
    });
  }

  /** A number that crossed something else on its way may be wrong by now, and is asked for again. */
  private takeCount(count: number, isNewest: boolean) {
    if (isNewest) this.setCount(count);
    else if (!this.list.isBusy()) this.refreshUnreadCount();
  }

  private setCount(count: number) {
    this.list.setCount(count);
    if (this.list.isOutdated()) this.load();
  }

  private send<T>(request: Observable<T>, done: (data: T | null) => void): Answer<T> {
    const { visit } = this;
    const answer = new AsyncSubject<T | null>();
    request
      .pipe(
        catchError(() => of(null)),
        tap(data => visit === this.visit && done(data)),
      )
      .subscribe(answer);
    return answer.asObservable();
  }
}
