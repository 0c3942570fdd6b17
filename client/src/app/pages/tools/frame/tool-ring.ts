import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** A share of something as an arc that begins at twelve o'clock, led by the pen dot. `--tint` is its colour. */
@Component({
  selector: 'tool-ring',
  templateUrl: './tool-ring.html',
  styleUrl: './tool-ring.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[style.width.px]': 'size()', '[style.height.px]': 'size()', '[style.--share]': 'share()' },
})
export class ToolRing {
  /** From 0 to 1. */
  readonly share = input.required<number>();
  /** In px; the rest in units of the drawing. */
  readonly size = input.required<number>();
  readonly radius = input.required<number>();
  readonly box = input(200);
  readonly line = input(10);
}
