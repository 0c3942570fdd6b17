/*
 * Lets the user pick one of a list of labelled options and keeps the picked option's value in a
 * two-way model. A choice comes in as a position in `options`, so values of any type work without
 * being turned into text.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Field } from '../field/field';
import { FieldControl } from '../field-control';

export interface SelectOption<T> {
  value: T;
  label: string;
}

/** One of several, chosen from the phone's or browser's own list. */
@Component({
  selector: 'app-select',
  imports: [Field, FieldControl, Icon],
  templateUrl: './select.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Select<T> {
  readonly label = input.required<string>();
  readonly labelHidden = input(false, { transform: booleanAttribute });
  readonly options = input.required<readonly SelectOption<T>[]>();
  readonly value = model.required<T>();
  readonly required = input(false, { transform: booleanAttribute });
  readonly hint = input('');
  readonly error = input('');
  readonly disabled = input(false, { transform: booleanAttribute });

  protected choose(index: number) {
    const option = this.options()[index];
    // A position outside the list, such as -1, changes nothing. The option is tested rather than
    // its value, so 0, false or null can be chosen.
    if (option) this.value.set(option.value);
  }
}
