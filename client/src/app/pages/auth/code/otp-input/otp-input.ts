/*
 * Keeps a one-time code as Latin digits in a model while a single native input shows them in
 * Persian. Typing, pasting and filling all pass through extractOtp and end in one private write,
 * which updates the field, the visual state and the model, and then announces a completed code.
 * The parent answers with reject or celebrate. A value set from outside reaches the field through
 * an effect instead.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  input,
  model,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { digitsOnly, toPersianDigits } from '#contract/rules/digits';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';
import { extractOtp, OTP_LENGTH } from '../one-time-code';

/** One text input, drawn as six boxes. Digits come and go at its end only. */
@Component({
  selector: 'app-otp-input',
  templateUrl: './otp-input.html',
  styleUrl: './otp-input.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.data-state]': 'state()', '[class.locked]': 'locked()' },
})
export class OtpInput {
  /** Up to six Latin digits. */
  readonly value = model('');
  readonly locked = input(false);
  readonly describedBy = input('');
  /** Each time the sixth digit arrives. */
  readonly complete = output<string>();

  protected readonly slots = Array.from({ length: OTP_LENGTH }, (_, index) => index);
  protected readonly focused = signal(false);
  protected readonly state = signal<'idle' | 'error' | 'ok'>('idle');
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private timers: ReturnType<typeof setTimeout>[] = [];

  constructor() {
    // Only the value should run this again, hence the untracked read of the field. The comparison
    // spares the field a rewrite when it already holds these digits.
    effect(() => {
      const value = this.value();
      const { nativeElement } = untracked(this.field);
      if (digitsOnly(nativeElement.value) !== value) nativeElement.value = toPersianDigits(value);
    });
    inject(DestroyRef).onDestroy(() => this.timers.forEach(clearTimeout));
  }

  focus() {
    this.field().nativeElement.focus({ preventScroll: true });
  }

  /** Takes a code from the clipboard or a message. */
  fill(text: string) {
    // Text without a full code is ignored, so digits that already stand in the boxes survive.
    const code = extractOtp(text);
    if (code.length === OTP_LENGTH) this.write(code);
  }

  /** The code was wrong: ready for another one. */
  reject() {
    this.state.set('error');
    // Emptying the value also lets the next code be announced, because write compares with the
    // length before.
    this.value.set('');
    this.timers = [
      setTimeout(() => this.focus(), 30),
      setTimeout(() => this.state.update(state => (state === 'error' ? 'idle' : state)), 700),
    ];
  }

  /** The code was right. Resolves when that has been seen. */
  celebrate(): Promise<void> {
    this.state.set('ok');
    // CodeExchange waits for this before it goes on, so the delay is also how long the user stays
    // here after a right code.
    return new Promise(resolve => setTimeout(resolve, prefersReducedMotion() ? 120 : 650));
  }

  protected digitAt(index: number): string {
    return toPersianDigits(this.value().charAt(index));
  }

  protected typed() {
    this.write(extractOtp(this.field().nativeElement.value));
  }

  protected pasted(event: ClipboardEvent) {
    const code = extractOtp(event.clipboardData?.getData('text/plain'));
    // A shorter paste is left to the browser. For a full code the default is prevented, or the
    // browser would insert the pasted text as well.
    if (this.locked() || code.length !== OTP_LENGTH) return;
    event.preventDefault();
    this.write(code);
  }

  protected entered() {
    this.focused.set(true);
    this.keepCaretAtEnd();
  }

  protected keepCaretAtEnd() {
    const { nativeElement: field } = this.field();
    const end = field.value.length;
    // Moves the caret only when it is elsewhere, since setting a selection can itself raise a
    // selection event.
    if (field.selectionStart !== end || field.selectionEnd !== end) field.setSelectionRange(end, end);
  }

  private write(digits: string) {
    const before = this.value().length;
    this.field().nativeElement.value = toPersianDigits(digits);
    this.state.set('idle');
    this.value.set(digits);
    // Only the step from fewer than six digits to six counts. Replacing 123456 with 654321 changes
    // the value but emits nothing here; OtpStep handles that case in changed.
    if (digits.length === OTP_LENGTH && before < OTP_LENGTH) this.complete.emit(digits);
  }
}
