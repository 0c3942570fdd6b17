/*
 * Keeps a mobile number as plain digits in the model while the input shows it grouped and in
 * Persian digits. Each edit goes through editMobileInput, which returns the digits, the text to
 * show and the place of the caret. Changes from outside take the other way, from the model through
 * an effect into the field. Errors depend on how far the user has got.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  type ElementRef,
  input,
  model,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import {
  type Deletion,
  editMobileInput,
  formatMobile,
  isValidMobile,
  mobileValidationMessage,
  normalizeMobile,
} from '#contract/rules/mobile';
import { EnterNext } from '#app/shared/forms/enter-next';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Icon } from '#app/shared/widgets/icon/icon';

/**
 * Other kinds of input, such as typing or pasting, aren't listed and reach editMobileInput as
 * null.
 */
const DELETIONS: Partial<Record<string, Deletion>> = {
  deleteContentBackward: 'backward',
  deleteContentForward: 'forward',
};

/** A mobile number, grouped and in Persian digits however it is typed, pasted or filled in. */
@Component({
  selector: 'app-phone-field',
  imports: [EnterNext, Field, FieldControl, Icon],
  templateUrl: './phone-field.html',
  styleUrl: './phone-field.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PhoneField {
  /** The digits, as in 09123456789. */
  readonly value = model('');
  readonly inputId = input('phone');
  readonly hint = input('شماره‌ای که پیامک به آن می‌رسد، مثل \u2066۰۹۱۲ ۳۴۵ ۶۷۸۹\u2069');
  readonly submitted = input(false);
  readonly serverError = input('');
  readonly disabled = input(false);
  readonly enterKey = input<'next' | 'go'>('next');

  protected readonly left = signal(false);
  private readonly typedOnce = signal(false);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  protected readonly valid = computed(() => isValidMobile(this.value()));
  protected readonly error = computed(() => {
    // Merely tabbing through an untouched field keeps the typing phase; leaving counts once
    // something has been typed. Submitting overrides both.
    const phase = this.submitted() ? 'submitted' : this.left() && this.typedOnce() ? 'left' : 'typing';
    return this.serverError() || mobileValidationMessage(this.value(), phase);
  });

  constructor() {
    effect(() => {
      const value = this.value();
      const { nativeElement } = untracked(this.field);
      // After an edit in the field the digits already agree, so nothing is rewritten and the caret
      // stays where onInput put it.
      if (normalizeMobile(nativeElement.value) !== value) nativeElement.value = formatMobile(value);
    });
  }

  focus() {
    this.field().nativeElement.focus();
  }

  protected onInput(event: Event) {
    const { nativeElement: field } = this.field();
    const deletion = DELETIONS[(event as InputEvent).inputType] ?? null;
    const caret = field.selectionStart ?? field.value.length;
    // Here the field holds the text after the edit, while the model still has the digits from
    // before it. Both are needed, so the model is set last.
    const edited = editMobileInput(field.value, caret, this.value(), deletion);
    field.value = edited.display;
    // Must follow the new text, because assigning a value can move the caret to the end.
    field.setSelectionRange(edited.caret, edited.caret);
    this.typedOnce.set(true);
    this.value.set(edited.digits);
  }
}
