import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { formatMobile } from '#contract/rules/mobile';
import type { Saving } from '#app/core/api/saving';
import { Icon } from '#app/shared/widgets/icon/icon';
import { FormStatus } from '#app/pages/auth/form/form-status/form-status';
import { extractOtp, OTP_LENGTH } from '../one-time-code';
import { OtpInput } from '../otp-input/otp-input';
import { ResendTimer } from '../resend-timer/resend-timer';
import { codeFromMessage } from './code-from-message';

/** Where the code from the text message is entered. What it is good for is the page's matter. */
@Component({
  selector: 'app-otp-step',
  imports: [FormStatus, Icon, OtpInput, ResendTimer],
  templateUrl: './otp-step.html',
  styleUrl: './otp-step.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class OtpStep {
  /** The number that the code went to. */
  readonly phone = input.required<string>();
  readonly endsAt = input(0);
  readonly total = input(60);
  readonly request = input.required<Saving>();
  readonly checking = input(false);
  readonly sending = input(false);
  readonly sent = input(true);
  readonly complete = output<string>();
  readonly resend = output();
  readonly changePhone = output();

  protected readonly code = signal('');
  protected readonly pasteNote = signal('');
  protected readonly shownPhone = computed(() => formatMobile(this.phone()));
  protected readonly canPaste = typeof navigator.clipboard?.readText === 'function';
  private readonly boxes = viewChild.required(OtpInput);
  private readonly timer = viewChild(ResendTimer);
  /** Most messages have come by then. */
  protected readonly tipDue = computed(() => {
    const left = this.timer()?.left();
    return left !== undefined && (left === 0 || left <= this.total() - 20);
  });
  private webOtp?: AbortController;

  constructor() {
    afterNextRender(() => this.focus());
    effect(() => {
      if (this.endsAt() > 0) untracked(() => this.listen());
    });
    const stop = () => this.stopListening();
    addEventListener('pagehide', stop);
    inject(DestroyRef).onDestroy(() => {
      removeEventListener('pagehide', stop);
      stop();
    });
  }

  focus() {
    this.boxes().focus();
  }

  reject() {
    this.boxes().reject();
  }

  celebrate(): Promise<void> {
    return this.boxes().celebrate();
  }

  /** Lets the phone hand over the code from the message, where it can. */
  listen() {
    this.stopListening();
    const handle = (this.webOtp = new AbortController());
    void codeFromMessage(handle.signal).then(code => {
      if (code && !handle.signal.aborted) this.boxes().fill(code);
    });
  }

  stopListening() {
    this.webOtp?.abort();
  }

  protected async pasteCode() {
    try {
      const text = await navigator.clipboard.readText();
      if (extractOtp(text).length === OTP_LENGTH) this.boxes().fill(text);
      else this.pasteNote.set('کدی در کلیپ‌بورد پیدا نشد.');
    } catch {
      this.pasteNote.set('اجازه چسباندن داده نشد. کد را بنویسید.');
    }
  }

  protected changed(code: string) {
    const replaced = this.code().length === OTP_LENGTH && code.length === OTP_LENGTH;
    this.code.set(code);
    this.pasteNote.set('');
    if (code) this.request().clear(); // what was said about the code before
    // One that could not be checked still stood there when the next message came.
    if (replaced && !this.checking()) this.complete.emit(code);
  }
}
