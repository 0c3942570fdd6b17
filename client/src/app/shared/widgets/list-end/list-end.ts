import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { Spinner } from '../spinner/spinner';
import { growAtEnd, type GrowingList } from './grow-at-end';

/** Stands below a list that comes in pages and brings the next one when it comes near. */
@Component({
  selector: 'app-list-end',
  imports: [Spinner],
  templateUrl: './list-end.html',
  styleUrl: './list-end.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ListEnd {
  readonly list = input.required<GrowingList>();

  constructor() {
    growAtEnd(this.list);
  }
}
