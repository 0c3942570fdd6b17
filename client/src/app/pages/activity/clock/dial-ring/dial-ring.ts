import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/** The thread around the clock: what has passed of a phase lies on it, with the pen dot at its end. */
@Component({
  selector: 'dial-ring',
  templateUrl: './dial-ring.html',
  styleUrl: './dial-ring.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class DialRing {
  /** Of the square that it is drawn on, and of the ring in it. */
  readonly size = input.required<number>();
  readonly radius = input.required<number>();
  /** How much of the ring's length is still to come. */
  readonly offset = input.required<number>();

  protected readonly middle = computed(() => this.size() / 2);
  protected readonly tip = computed(() => this.size() / 15);
  protected readonly length = computed(() => 2 * Math.PI * this.radius());
  /** In degrees, from the top. */
  protected readonly angle = computed(() => 360 * (1 - this.offset() / this.length()));
}
