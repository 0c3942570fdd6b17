/*
 * Shows the panel that the push scheduler has chosen, from the first question to the result. The
 * scheduler owns the panel and the reason for asking, the push service owns progress and failure,
 * and this component turns both into text, icon and buttons. Closing goes back through the
 * scheduler, which is told whether it was a refusal.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { PhoneBridge } from '#app/core/phone/phone-bridge';
import { PushPromptScheduler } from '#app/features/push/prompt/push-prompt-scheduler';
import { pushFailureRetryable, pushFailureText } from '#app/features/push/push-failures';
import { PushService } from '#app/features/push/push-service';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { pushPromptCopy, reEnableSteps } from './push-copy';

/**
 * Panels that aren't named here, such as `ask`, get the bell.
 */
const icons = { blocked: 'bell-off', ios: 'share', done: 'check' } as const;

/** Asks for permission to send push notifications, and tells what came of it. */
@Component({
  selector: 'app-push-prompt',
  imports: [Backdrop, Icon, Modal, Overlay, Spinner, UiButton],
  templateUrl: './push-prompt.html',
  styleUrls: ['../prompt-card.css', './push-prompt.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PushPrompt {
  protected readonly pushPrompt = inject(PushPromptScheduler);
  protected readonly push = inject(PushService);
  protected readonly panel = this.pushPrompt.panel;
  protected readonly copy = computed(() => pushPromptCopy(this.pushPrompt.reason()));
  protected readonly icon = computed(() => icons[this.panel() as keyof typeof icons] ?? 'bell');
  /**
   * Worked out once, since neither the platform nor the browser changes while the prompt is open.
   */
  protected readonly steps = reEnableSteps(inject(PhoneBridge).isNative);
  /**
   * With no known failure the text falls back to advice about the connection.
   */
  protected readonly failureMessage = computed(() => {
    const failure = this.push.failure();
    return failure
      ? pushFailureText(failure)
      : 'روشن نشد. اینترنت را بررسی کن و دوباره بزن. چیزی را رد نکرده‌ای.';
  });
  /**
   * An unknown failure counts as one worth another try.
   */
  protected readonly canRetry = computed(() => {
    const failure = this.push.failure();
    return !failure || pushFailureRetryable(failure);
  });

  protected dismiss() {
    // Whoever has said yes and doesn't wait for the result declines nothing.
    if (this.panel() === 'ask' && !this.push.busy()) this.pushPrompt.notNow();
    else this.pushPrompt.close();
  }
}
