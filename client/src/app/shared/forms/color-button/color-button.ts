import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';

/**
 * A colour to choose, with a check once it is pressed or the checked one of a group. Around several of them stands an
 * element with the class `colors`, whose `--size`, `--width` and `--corner` say how they look.
 *
 *     <button type="button" aria-label="آبی" appColor="#2563EB" [attr.aria-pressed]="isBlue()" (click)="…"></button>
 */
@Component({
  selector: 'button[appColor]',
  imports: [Icon],
  template: '<app-icon name="check" [size]="18" />',
  styleUrl: './color-button.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[style.--tint]': 'color()' },
})
export class ColorButton {
  readonly color = input.required<string>({ alias: 'appColor' });
}
