import { ChangeDetectionStrategy, Component, input, model, signal } from '@angular/core';
import { otherOptionLabel } from '#contract/rules/school';

/** One of a few, or what the user writes. */
@Component({
  selector: 'choice-group',
  templateUrl: './choice-group.html',
  styleUrl: './choice-group.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ChoiceGroup {
  readonly label = input.required<string>();
  readonly options = input.required<readonly string[]>();
  readonly placeholder = input.required<string>();
  readonly value = model('');

  protected readonly otherLabel = otherOptionLabel;
  protected readonly other = signal(false);

  protected choose(option: string) {
    this.other.set(false);
    this.value.set(option);
  }

  protected chooseOther() {
    this.other.set(true);
    this.value.set('');
  }
}
