import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';

/** What `printSheet` prints: hidden on the page, and alone on paper. */
@Component({
  selector: 'app-sheet-of-paper',
  template: '<ng-content />',
  styleUrl: './sheet-of-paper.css',
  encapsulation: ViewEncapsulation.None, // while it prints, it concerns the whole page
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'print-sheet' },
})
export class SheetOfPaper {}
