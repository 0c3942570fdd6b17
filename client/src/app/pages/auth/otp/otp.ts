/*
 * Runs the code sign-in as a page of its own, with the step kept in the query of the address. The
 * step shown is derived from three things: the address, whether a code was sent and whether
 * another page asked for one on arrival. Sending and going back write the address, and the step
 * follows from it. An address that promises more than is true is corrected by an effect.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { isValidMobile } from '#contract/rules/mobile';
import { ConsentText } from '#app/legal/consent/consent-text';
import { UiButton } from '#app/shared/widgets/button/button';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { AuthFlowService } from '../auth-flow-service';
import { CodeExchange } from '../code/code-exchange';
import { OtpStep } from '../code/otp-step/otp-step';
import { FormStatus } from '../form/form-status/form-status';
import { PhoneField } from '../form/phone-field/phone-field';
import { AuthHead } from '../panel/auth-head/auth-head';
import { AuthHelp } from '../panel/auth-help/auth-help';
import { AuthInstall } from '../panel/auth-install/auth-install';

/**
 * Signs in with a code from a text message, and proves the number of a new account. The address says which
 * step is shown, so that the browser's buttons lead from one to the other.
 */
@Component({
  selector: 'app-otp',
  imports: [
    AuthHead,
    AuthHelp,
    AuthInstall,
    ConsentText,
    FormStatus,
    OtpStep,
    PhoneField,
    RouterLink,
    Spinner,
    UiButton,
  ],
  templateUrl: './otp.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Otp {
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  protected readonly flow = inject(AuthFlowService);

  protected readonly phone = this.flow.phone;
  protected readonly submitted = signal(false);
  private readonly phoneField = viewChild(PhoneField);
  private readonly otpStep = viewChild(OtpStep);
  protected readonly exchange = new CodeExchange('Login', this.otpStep);

  /**
   * The route emits its current query on subscription, so there is a value from the start and no
   * undefined to handle.
   */
  private readonly params = toSignal(this.route.queryParamMap, { requireSync: true });
  private readonly addressSaysCode = computed(() => this.params().get('step') === 'code');
  /** Another page has sent the user here with a number to verify. */
  private readonly arriving = signal(this.flow.takeSendOnArrival() && isValidMobile(this.phone()));
  /**
   * True only for the first code; a busy request after one was sent is a check or another code.
   */
  protected readonly sending = computed(() => this.exchange.request.busy() && !this.exchange.sent());
  /**
   * The address alone is not enough. After a reload with step=code nothing has been sent and
   * nobody is arriving, so the result is the phone step. An invalid number leads there too,
   * whatever the rest says.
   */
  protected readonly step = computed(() => {
    const hasCode = this.arriving() || (this.addressSaysCode() && this.exchange.sent());
    return hasCode && isValidMobile(this.phone()) ? 'code' : 'phone';
  });

  constructor() {
    // Not here and now, or the navigation that brings this page would be given up.
    if (this.arriving()) {
      // Replaces the entry, so that going back leads to the page before and not to an empty phone
      // step.
      queueMicrotask(() => {
        void this.writeStep('code', true);
        this.send();
      });
    }
    // Takes a step out of the address that cannot be shown, such as a code step opened from a
    // bookmark. It replaces the entry, or the back button would return to the same wrong address.
    effect(() => {
      if (this.addressSaysCode() && this.step() === 'phone') void this.writeStep(null, true);
    });
    // A plain variable, as the effect below only needs to remember the last step. It starts at the
    // current one, so the first run clears nothing.
    let shown = this.step();
    effect(() => {
      if (shown === this.step()) return;
      shown = this.step();
      // Untracked, so that whatever clearing reads does not become a reason for this effect to
      // run.
      untracked(() => this.exchange.request.clear()); // it was about the other step
    });
    afterNextRender(() => {
      if (!matchMedia('(pointer: coarse)').matches) this.phoneField()?.focus();
    });
  }

  protected send() {
    this.submitted.set(true);
    const valid = this.exchange.send(() => {
      // Adds an entry to the history, which lets the back button return to the phone step. When a
      // code is sent again the address already says so, and no second entry is made.
      if (!this.addressSaysCode()) void this.writeStep('code', false);
    });
    if (!valid) this.phoneField()?.focus();
  }

  protected verify(code: string) {
    this.exchange.check(code, () => void this.flow.finish({ offerSetup: true }));
  }

  protected async changePhone() {
    this.exchange.stop();
    // Awaited before arriving is dropped. The other way round, the step could fall back to phone
    // while the address still says code, and the effect above would start a navigation of its own.
    await this.writeStep(null, false);
    this.arriving.set(false);
    // Leaves time for the phone step to be rendered before its field is looked up.
    setTimeout(() => this.phoneField()?.focus(), 50);
  }

  private writeStep(step: 'code' | null, replaceUrl: boolean): Promise<boolean> {
    // No path is given, so only the query changes. Merging keeps the other parameters, and null
    // removes this one: ?a=1&step=code becomes ?a=1.
    return this.router.navigate([], {
      relativeTo: this.route,
      queryParams: { step },
      queryParamsHandling: 'merge',
      replaceUrl,
    });
  }
}
