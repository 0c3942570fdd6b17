/*
 * Lists the notifications under the bell and passes what the user does with them to the
 * notification centre, which owns the items, the unread count and the open state. Opening the
 * panel first paints its frame; then the ready signal lets the list in. The actions that lead
 * elsewhere close the panel before they go on, while removing an item or marking all as read
 * leaves it open.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  signal,
} from '@angular/core';
import { Router } from '@angular/router';
import { afterPaint } from '#app/core/after-paint';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NotificationLinks } from '#app/core/notifications/notification-links';
import type { NotificationItem } from '#app/core/notifications/notification-item';
import { PushPromptScheduler } from '#app/features/push/prompt/push-prompt-scheduler';
import { PushService } from '#app/features/push/push-service';
import { Modal } from '#app/shared/modals/modal';
import { relativeTimeText } from '#app/shared/persian/dates';
import { Icon } from '#app/shared/widgets/icon/icon';
import { type SectionPhase, SectionState } from '#app/shared/widgets/section-state/section-state';
import { iconOf } from './notification-types';

/** The list of what has happened. It hangs under the bell, which opens it. */
@Component({
  selector: 'app-notification-panel',
  imports: [Icon, Modal, SectionState],
  templateUrl: './notification-panel.html',
  styleUrl: './notification-panel.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '(document:click)': 'closeFromOutside($event)' },
})
export class NotificationPanel {
  private readonly notifications = inject(NotificationCenterService);
  private readonly router = inject(Router);
  private readonly links = inject(NotificationLinks);
  private readonly pushPrompt = inject(PushPromptScheduler);
  protected readonly push = inject(PushService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly open = this.notifications.panelOpen;
  protected readonly items = this.notifications.items;
  protected readonly unread = this.notifications.unreadCount;
  /** A long list waits until the panel itself has been painted, and so does the request for what is new. */
  protected readonly ready = signal(false);
  /**
   * The order matters. Items at hand are shown even while loading or after a failed load. Without
   * items, the time before the panel is ready counts as loading, so 'empty' doesn't flash up
   * before the request has started.
   */
  protected readonly phase = computed<SectionPhase>(() => {
    if (this.items().length) return 'ready';
    if (this.notifications.loading() || !this.ready()) return 'loading';
    return this.notifications.loadFailed() ? 'error' : 'empty';
  });
  protected readonly iconOf = iconOf;
  protected readonly relativeTimeText = relativeTimeText;

  constructor() {
    // Each change of the open state starts again from not ready. The cleanup given to stop drops a
    // waiting paint callback, so a panel closed at once doesn't become ready afterwards.
    effect(stop => {
      this.ready.set(false);
      if (this.open()) stop(afterPaint(() => this.ready.set(true)));
    });
  }

  protected close() {
    this.notifications.closePanel();
  }

  protected closeFromOutside(click: Event) {
    // The path is fixed when the click is dispatched, so a click on an item that has since been
    // removed from the list still counts as inside. The bell stops its own clicks, which would
    // otherwise close the panel again.
    if (this.open() && !click.composedPath().includes(this.host)) this.close();
  }

  protected reload() {
    this.notifications.load();
  }

  /**
   * Marks the item as read before leaving, since the link may lead to another page.
   */
  protected openItem({ id, actionUrl }: NotificationItem) {
    this.notifications.markRead(id);
    this.close();
    this.links.open(actionUrl);
  }

  protected remove(id: string) {
    this.notifications.remove(id);
  }

  protected markAll() {
    this.notifications.markAllRead();
  }

  /**
   * The panel makes way before the push prompt opens.
   */
  protected turnOnPush() {
    this.close();
    this.pushPrompt.openFromSettings();
  }

  protected goSettings() {
    this.close();
    void this.router.navigate(['/settings'], { queryParams: { tab: 'notifications' } });
  }
}
