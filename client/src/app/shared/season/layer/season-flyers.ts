import { ChangeDetectionStrategy, Component } from '@angular/core';

/** A swallow that passes now and then, and a butterfly. */
@Component({
  selector: 'app-season-flyers',
  templateUrl: './season-flyers.html',
  styleUrls: ['./season-flyers.css', './stillness.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SeasonFlyers {}
