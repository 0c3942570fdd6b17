import { booleanAttribute, ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { clamp } from '#contract/rules/clamp';

/**
 * A share of something, as a ring around what stands inside. Its colours: `--ring-done` and `--ring-thread`, or
 * both from the text's. Where styles give it another width and height, all of it grows along.
 */
@Component({
  selector: 'app-ring',
  templateUrl: './ring.html',
  styleUrl: './ring.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[style.--ring-size.px]': 'size()' },
})
export class Ring {
  /** From 0 to 1. */
  readonly share = input.required<number>();
  /** In px, as are the lines. */
  readonly size = input(56);
  readonly line = input(3);
  /** The line beneath, where it is another one. */
  readonly thread = input<number>();
  /** For a ring that keeps away from the edge. */
  readonly radius = input<number>();
  /** Puts the pen dot at the end of what is done. */
  readonly dot = input(false, { transform: booleanAttribute });

  protected readonly r = computed(() => this.radius() ?? (this.size() - this.line()) / 2);
  protected readonly done = computed(() => clamp(this.share() || 0, 0, 1));
  protected readonly box = computed(() => {
    const half = this.size() / 2;
    return `${-half} ${-half} ${this.size()} ${this.size()}`;
  });
}
