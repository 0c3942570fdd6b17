/*
 * A password input that can reveal its text, warn about the keyboard and, if asked, show a
 * strength meter. It checks by itself only that something was entered; any other error comes from
 * the parent. Warnings are derived apart from errors, so a Persian letter or Caps Lock is pointed
 * out without making the field invalid.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  type ElementRef,
  input,
  model,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { EnterNext } from '#app/shared/forms/enter-next';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Icon } from '#app/shared/widgets/icon/icon';
import { hasPersianScript } from '../password-strength';
import { PasswordMeter } from '../password-meter/password-meter';

@Component({
  selector: 'app-password-field',
  imports: [EnterNext, Field, FieldControl, Icon, PasswordMeter],
  templateUrl: './password-field.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PasswordField {
  readonly value = model('');
  readonly inputId = input('password');
  readonly label = input('رمز عبور');
  readonly hint = input('');
  readonly placeholder = input('');
  readonly autocomplete = input<'current-password' | 'new-password'>('current-password');
  /** Shows how strong the password is, and what it still lacks. */
  readonly meter = input(false);
  readonly submitted = input(false);
  readonly error = input('');
  readonly disabled = input(false);
  readonly enterKey = input<'go' | 'next'>('go');

  readonly left = output();

  protected readonly shown = signal(false);
  protected readonly focused = signal(false);
  private readonly capsOn = signal(false);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  /**
   * The parent's error wins. The field's own message needs both a submitted form and an empty
   * value; a password of spaces counts as entered.
   */
  protected readonly shownError = computed(
    () => this.error() || (this.submitted() && !this.value() ? `${this.label()} را وارد کنید.` : ''),
  );
  /**
   * The Persian keyboard is named first, even when Caps Lock is on too.
   */
  protected readonly warning = computed(() => {
    if (hasPersianScript(this.value())) return 'صفحه‌کلید شما فارسی است.';
    return this.capsOn() ? 'حروف بزرگ (Caps Lock) روشن است.' : '';
  });

  focus() {
    this.field().nativeElement.focus();
  }

  protected toggle() {
    this.shown.update(shown => !shown);
    // Pressing a button can take the focus from the input, so it is given back for typing to go
    // on.
    this.focus();
  }

  protected checkCaps(event: KeyboardEvent) {
    // A browser that fills the field in sends key events without keys.
    if (typeof event.getModifierState === 'function') this.capsOn.set(event.getModifierState('CapsLock'));
  }

  protected leave() {
    this.focused.set(false);
    // Caps Lock may be switched while the focus is elsewhere, and this field wouldn't hear of it.
    // An old warning is therefore dropped until the next key event.
    this.capsOn.set(false);
    this.left.emit();
  }
}
