import { DestroyRef, Directive, effect, ElementRef, inject, input, model, output } from '@angular/core';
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
    '(blur)': 'leave()',
  },
})
export class FieldControl {
  readonly text = model<string>();
  readonly maxlength = input<number | string | null>(null);
  /**
   * The student went elsewhere. When that was by a press it is told after its end: what shows or goes away now would
   * move the pressed button from under the pointer, and it would do nothing.
   */
  readonly left = output();
  protected readonly field = inject(Field);
  private readonly destroy = inject(DestroyRef);
  private readonly control = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  constructor() {
    this.field.control.set(this);
    effect(() => {
      const text = this.text();
      // The same text again would move the caret.
      if (text !== undefined && text !== this.control.value) this.control.value = text;
    });
  }

  protected leave() {
    if (!document.querySelector(':active')) return this.left.emit();
    const ended = new AbortController();
    const tell = () => {
      ended.abort();
      setTimeout(() => this.destroy.destroyed || this.left.emit()); // after the click
    };
    // Not pointerup: after a touch that comes before the focus moves.
    for (const end of ['mouseup', 'dragend']) {
      addEventListener(end, tell, { capture: true, signal: ended.signal });
    }
  }

  /** A control without a bound text keeps its own. */
  protected typed() {
    if (this.text() !== undefined) this.text.set(this.control.value);
  }
}
