import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  inject,
  Injector,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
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
  private readonly written = viewChild<ElementRef<HTMLInputElement>>('written');
  private readonly injector = inject(Injector);

  protected choose(option: string) {
    this.other.set(false);
    this.value.set(option);
  }

  protected chooseOther() {
    this.other.set(true);
    this.value.set('');
    afterNextRender(() => this.written()?.nativeElement.focus(), { injector: this.injector });
  }
}
