import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/** A share of something, as a ring around what stands inside. */
@Component({
  selector: 'app-ring',
  templateUrl: './ring.html',
  styleUrl: './ring.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[style.width.px]': 'size()', '[style.height.px]': 'size()' },
})
export class Ring {
  /** From 0 to 1. */
  readonly share = input.required<number>();
  /** In px, as is the line. */
  readonly size = input(56);
  readonly line = input(3);

  protected readonly radius = computed(() => (this.size() - this.line()) / 2);
  protected readonly percent = computed(() => 100 * Math.min(1, Math.max(0, this.share() || 0)));
}
