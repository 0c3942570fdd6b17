import { ChangeDetectionStrategy, Component } from '@angular/core';

/** Four students at one desk. */
@Component({
  selector: 'app-readers',
  templateUrl: './readers.svg',
  styles: ':host, svg { display: block; }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Readers {}
