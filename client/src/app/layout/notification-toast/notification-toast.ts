/*
 * Shows the centre's incoming message and takes it away by itself. An effect follows the incoming
 * item and starts its time; when that is up, or the user closes it, a short leaving phase runs and
 * then the centre is told to dismiss it. A single timer serves both phases, so at most one next
 * step is waiting. The host's role and live region follow the tone, so that errors are announced
 * assertively.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NotificationLinks } from '#app/core/notifications/notification-links';
import type { NotificationItem, ToastTone } from '#app/core/notifications/notification-item';
import { AlwaysOnTop } from '#app/shared/modals/always-on-top';
import { ModalCounter } from '#app/shared/modals/modal-counter';
import { Icon } from '#app/shared/widgets/icon/icon';

const SHOWN_MS = 5_200;
/** There is more to read when something went wrong. */
const TROUBLE_SHOWN_MS = 9_000;
/**
 * The item stays in place for this long while it leaves, so the leaving styles have something to
 * act on.
 */
const LEAVING_MS = 220;

const icons: Record<ToastTone, string> = {
  info: 'bell',
  success: 'check-circle',
  warning: 'warning',
  error: 'alert',
};

/** One message at a time, over whatever the user is doing: what has just happened, or a word of the app itself. */
@Component({
  selector: 'app-notification-toast',
  imports: [Icon],
  templateUrl: './notification-toast.html',
  styleUrl: './notification-toast.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  hostDirectives: [AlwaysOnTop],
  host: {
    'aria-atomic': 'true',
    '[attr.aria-live]': "tone() === 'error' ? 'assertive' : 'polite'",
    '[class.over-modal]': 'modals.open()',
    '[attr.role]': "item() ? (tone() === 'error' ? 'alert' : 'status') : null",
  },
})
export class NotificationToast {
  private readonly notifications = inject(NotificationCenterService);
  private readonly links = inject(NotificationLinks);
  protected readonly modals = inject(ModalCounter);
  protected readonly item = this.notifications.incoming;
  protected readonly tone = computed(() => this.item()?.tone ?? 'info');
  protected readonly icon = computed(() => icons[this.tone()]);
  protected readonly leaving = signal(false);
  /** What happens next by itself: the item leaves, or is gone. */
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    effect(() => {
      const item = this.item();
      // Untracked, so that the effect depends on the item alone and signals read while showing it
      // can't restart the time.
      untracked(() => this.show(item));
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  /**
   * Local messages come from the app itself and have nothing to mark as read. Dismissing comes
   * before the link is opened, without the leaving phase.
   */
  protected open(item: NotificationItem) {
    if (!item.local) this.notifications.markRead(item.id);
    this.notifications.dismissIncoming();
    this.links.open(item.actionUrl);
  }

  /**
   * Replaces the waiting timer, so closing by hand at 5100 ms means gone at 5320, not a second
   * leaving at 5200.
   */
  protected startLeaving() {
    this.leaving.set(true);
    this.next(LEAVING_MS, () => this.notifications.dismissIncoming());
  }

  /**
   * Runs for each new item and for null. The old timer has to go first: one left from a message
   * that was leaving would dismiss its successor. The leaving flag is reset for the same reason.
   */
  private show(item: NotificationItem | null) {
    clearTimeout(this.timer);
    this.leaving.set(false);
    if (!item) return;
    // A warning or an error stays for 9000 ms, other tones for 5200.
    const isTrouble = item.tone === 'error' || item.tone === 'warning';
    this.next(isTrouble ? TROUBLE_SHOWN_MS : SHOWN_MS, () => this.startLeaving());
  }

  private next(wait: number, step: () => void) {
    clearTimeout(this.timer);
    this.timer = setTimeout(step, wait);
  }
}
