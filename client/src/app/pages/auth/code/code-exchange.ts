import { computed, inject, type Signal, signal } from '@angular/core';
import { defer } from 'rxjs';
import type { CodePurpose } from '#contract/identity';
import { isValidMobile } from '#contract/rules/mobile';
import { isNetworkError, retryAfterSeconds } from '#app/core/api/error-message';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { AuthFlowService } from '../auth-flow-service';
import { formRequest } from '../form/form-request';
import type { OtpStep } from './otp-step/otp-step';
import { ResendWait } from './resend-wait';

const NOT_SENT = 'کد فرستاده نشد. دوباره تلاش کنید.';
const NOT_ACCEPTED = 'کد درست نیست یا زمانش تمام شده است. دوباره بنویسید.';

/**
 * Has codes sent to the number that the sign-in pages share, and has those that come back checked. A code
 * belongs to the number it went to. Make it where you may inject.
 */
export class CodeExchange {
  private readonly session = inject(AuthSessionService);
  private readonly phone = inject(AuthFlowService).phone;

  readonly request = formRequest();
  readonly wait = new ResendWait();
  private readonly _verifying = signal(false);
  readonly verifying = this._verifying.asReadonly();
  private readonly sentTo = signal('');
  /** Whether a code went to the number as it stands now. */
  readonly sent = computed(() => this.sentTo() !== '' && this.sentTo() === this.phone());

  constructor(
    private readonly purpose: CodePurpose,
    /** The step that shows the boxes, while it is there. */
    private readonly step: Signal<OtpStep | undefined>,
  ) {}

  /**
   * False when there is no valid number to send to. `refused` hears why the server didn't send, and returns
   * true when it has told the user.
   */
  send(sent: () => void, refused?: (failure: unknown) => boolean): boolean {
    const phone = this.phone();
    if (!isValidMobile(phone)) return false;
    this.request.run(this.session.sendOtp(phone, this.purpose), {
      fallback: NOT_SENT,
      done: () => {
        if (phone !== this.phone()) return; // another number was typed meanwhile
        this.wait.start();
        this.sentTo.set(phone);
        sent();
      },
      failed: failure => {
        const seconds = retryAfterSeconds(failure);
        if (seconds) this.wait.start(seconds);
        return refused?.(failure);
      },
    });
    return true;
  }

  /** A code that is complete while another one is being sent is checked afterwards. */
  check(code: string, accepted: () => void) {
    const phone = this.phone();
    const ask = defer(() => {
      this._verifying.set(true); // also when it is tried again
      return this.purpose === 'Login'
        ? this.session.verifyOtp(phone, code)
        : this.session.checkOtp(phone, code);
    });
    this._verifying.set(true);
    this.request.whenIdle(() =>
      this.request.run(ask, {
        fallback: NOT_ACCEPTED,
        done: async () => {
          this._verifying.set(false);
          await this.step()?.celebrate();
          accepted();
        },
        failed: failure => {
          this._verifying.set(false);
          if (!isNetworkError(failure)) this.step()?.reject();
        },
      }),
    );
  }

  /** The user goes back to the number: what is still on its way no longer matters. */
  stop() {
    this.request.cancel();
    this.request.clear();
    this._verifying.set(false);
  }
}
