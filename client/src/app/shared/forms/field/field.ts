import { booleanAttribute, ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { Icon } from '#app/shared/widgets/icon/icon';

interface CountedControl {
  text: () => string | undefined;
  maxlength: () => number | string | null;
}

let count = 0;

/**
 * A label, the control, and below it what is wrong, what to mind, or a hint.
 *
 *     <app-field label="عنوان" [error]="titleError()">
 *       <input fieldControl maxlength="120" [(text)]="title" />
 *     </app-field>
 *
 * `[fieldAction]` stands at the end of the label's line. Icons and `.round` buttons may stand beside the control.
 */
@Component({
  selector: 'app-field',
  imports: [Icon],
  templateUrl: './field.html',
  styleUrl: './field.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'field', '[class.bad]': '!!error()', '[class.off]': 'disabled()' },
})
export class Field {
  /** The id of the control. */
  readonly for = input(`field-${++count}`);
  readonly label = input.required<string>();
  /** For a field whose placeholder or place says enough: its label is only read out. */
  readonly labelHidden = input(false, { transform: booleanAttribute });
  /** Marks the label. */
  readonly required = input(false, { transform: booleanAttribute });
  readonly hint = input('');
  readonly error = input('');
  readonly warning = input('');
  readonly disabled = input(false, { transform: booleanAttribute });
  /** Shows how much of the control's `maxlength` is used. */
  readonly counted = input(false, { transform: booleanAttribute });

  /** Set by the control itself. */
  readonly control = signal<CountedControl | null>(null);
  protected readonly counter = computed(() => {
    const control = this.counted() && this.control();
    return control && toPersianDigits(`${control.text()?.length ?? 0} / ${control.maxlength()}`);
  });
}
