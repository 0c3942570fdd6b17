import { Directive, effect, ElementRef, inject, input, model } from '@angular/core';
import { Field } from './field/field';

/** The control of an `app-field`, tied to its label and to what is said below it. Its text can be bound both ways. */
@Directive({
  selector: 'input[fieldControl], textarea[fieldControl], select[fieldControl]',
  host: {
    '[id]': 'field.for()',
    '[attr.aria-describedby]': "field.for() + '-msg'",
    '[attr.aria-required]': 'field.required() || null',
    '[attr.aria-invalid]': 'field.error() ? true : null',
    '[attr.maxlength]': 'maxlength()',
    '(input)': 'typed()',
  },
})
export class FieldControl {
  readonly text = model<string>();
  readonly maxlength = input<number | string | null>(null);
  protected readonly field = inject(Field);
  private readonly control = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  constructor() {
    this.field.control.set(this);
    effect(() => {
      const text = this.text();
      // The same text again would move the caret.
      if (text !== undefined && text !== this.control.value) this.control.value = text;
    });
  }

  /** A control without a bound text keeps its own. */
  protected typed() {
    if (this.text() !== undefined) this.text.set(this.control.value);
  }
}
