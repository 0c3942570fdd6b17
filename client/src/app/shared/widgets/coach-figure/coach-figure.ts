import { ChangeDetectionStrategy, Component } from '@angular/core';

/** Tavik, the coach: a pen dot come alive. */
@Component({
  selector: 'coach-figure',
  templateUrl: './coach-figure.svg',
  styleUrl: './coach-figure.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoachFigure {}
