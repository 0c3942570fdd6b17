/*
 * Wraps a text input for a name and decides when its error may be seen. The text goes to the
 * parent unchanged through the model, while the message is computed from that text, the parent's
 * flags and whether the field has been left.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  type ElementRef,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { validateName } from '#contract/rules/credentials';
import { EnterNext } from '#app/shared/forms/enter-next';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';

/** A first or last name. */
@Component({
  selector: 'app-name-field',
  imports: [EnterNext, Field, FieldControl],
  templateUrl: './name-field.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NameField {
  /** As typed; see normalizeName. */
  readonly value = model('');
  readonly inputId = input.required<string>();
  readonly label = input.required<string>();
  readonly hint = input('');
  readonly placeholder = input('');
  readonly autocomplete = input<'given-name' | 'family-name'>('given-name');
  readonly submitted = input(false);
  readonly serverError = input('');
  readonly disabled = input(false);

  /**
   * Above the 50 letters that the name rule accepts, so a name of 51 can be reported instead of
   * being cut unnoticed.
   */
  protected readonly maxLength = 60;
  protected readonly left = signal(false);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  /**
   * A message from the server comes first, until the parent clears it. The field's own check stays
   * silent during the first typing.
   */
  protected readonly error = computed(() => {
    if (this.serverError()) return this.serverError();
    const due = this.submitted() || this.left();
    return due ? validateName(this.value(), this.label(), this.submitted()) : '';
  });

  focus() {
    this.field().nativeElement.focus();
  }
}
