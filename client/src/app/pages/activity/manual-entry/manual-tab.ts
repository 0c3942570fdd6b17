import { ChangeDetectionStrategy, Component } from '@angular/core';
import { DayList } from './day-list/day-list';
import { ManualForm } from './manual-form/manual-form';

/** The form for an entry by hand beside the entries of its day; the page lays both out. */
@Component({
  selector: 'manual-tab',
  imports: [DayList, ManualForm],
  template: '<manual-form /><day-list />',
  styles: `
    :host {
      display: contents;
    }
    @media (min-width: 900px) {
      day-list {
        position: sticky;
        inset-block-start: 68px;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ManualTab {}
