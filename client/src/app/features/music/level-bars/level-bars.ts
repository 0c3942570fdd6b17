import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** Four bars that dance while music is heard. */
@Component({
  selector: 'app-level-bars',
  template: '<i></i><i></i><i></i><i></i>',
  styleUrl: './level-bars.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'aria-hidden': 'true', '[class.moving]': 'moving()' },
})
export class LevelBars {
  readonly moving = input(true);
}
