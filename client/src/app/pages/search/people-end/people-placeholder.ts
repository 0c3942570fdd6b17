/*
 * Draws placeholder rows while people are loading, hidden from screen readers because they carry
 * no content.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/** Pale rows in the shape of people. */
@Component({
  selector: 'app-people-placeholder',
  template: `
    @for (row of rows(); track row) {
      <div>
        <i class="pale face"></i><span><i class="pale"></i><i class="pale line"></i></span
        ><i class="pale button"></i>
      </div>
    }
  `,
  styleUrl: './people-placeholder.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'aria-hidden': 'true' },
})
export class PeoplePlaceholder {
  readonly count = input(8);
  /**
   * The indexes serve as track keys: a count of 3 gives 0, 1 and 2.
   */
  protected readonly rows = computed(() => Array.from({ length: this.count() }, (_, row) => row));
}
