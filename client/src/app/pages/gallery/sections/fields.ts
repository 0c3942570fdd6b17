/*
 * Holds what is typed or picked in the sample form fields. The values live in local signals and
 * are sent nowhere.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { SearchField } from '#app/shared/forms/search-field/search-field';
import { Select } from '#app/shared/forms/select/select';
import { Icon } from '#app/shared/widgets/icon/icon';

@Component({
  selector: 'app-gallery-fields',
  imports: [Field, FieldControl, Icon, SearchField, Select],
  templateUrl: './fields.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Fields {
  protected readonly passwordShown = signal(false);
  protected readonly sought = signal('');
  protected readonly name = signal('');
  protected readonly note = signal('');
  /**
   * Values are numbers and labels are Persian text.
   */
  protected readonly grades = [
    { value: 12, label: 'دوازدهم' },
    { value: 11, label: 'یازدهم' },
  ];
  /**
   * Holds a value and not a label, so 11 starts the choice at the second entry.
   */
  protected readonly grade = signal(11);
}
