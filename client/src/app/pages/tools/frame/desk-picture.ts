import { ChangeDetectionStrategy, Component } from '@angular/core';

/** Pens, an hourglass and books. */
@Component({
  selector: 'desk-picture',
  templateUrl: './desk-picture.svg',
  styles: 'svg { display: block }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class DeskPicture {}
