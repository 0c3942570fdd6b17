import { ChangeDetectionStrategy, Component } from '@angular/core';

/** A wrench that turns a pen dot. */
@Component({
  selector: 'wrench-figure',
  templateUrl: './wrench-figure.svg',
  styleUrl: './wrench-figure.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WrenchFigure {}
