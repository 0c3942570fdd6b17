import { ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Radio, RadioGroup } from '../radio-group';

/**
 * One colour out of a few. Its owner names it and lays it out, as a flex box or a grid; `--size`, `--width`, `--corner`
 * and `--outline` change the buttons.
 *
 *     <app-color-choice aria-label="رنگ اتاق" [colors]="palette" [(value)]="color" />
 */
@Component({
  selector: 'app-color-choice',
  imports: [Icon, Radio],
  templateUrl: './color-choice.html',
  styleUrl: './color-choice.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  hostDirectives: [RadioGroup],
  host: { class: 'colors' },
})
export class ColorChoice {
  readonly colors = input.required<readonly string[]>();
  readonly value = model<string | null>(null);

  protected isChosen(color: string): boolean {
    return color.toLowerCase() === this.value()?.toLowerCase();
  }
}
