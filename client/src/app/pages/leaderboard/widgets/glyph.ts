/*
 * Draws a small inline SVG whose path is looked up by name. Its colour is the text colour of its
 * surroundings, and one size sets both width and height. It is hidden from screen readers, so
 * whatever it means has to be said in text nearby.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

export type GlyphName = 'crown' | 'star' | 'flame' | 'sword';

/**
 * The paths are drawn for the 24 by 24 view box. The record type demands a path for each name. The
 * sword contains bare strokes without an area, which would vanish if it were filled and not
 * stroked like the solid ones.
 */
const shapes: Record<GlyphName, string> = {
  crown: 'M2.5 8l5.2 4L12 4.5l4.3 7.5 5.2-4-2 11.5h-15z',
  star: 'M12 3l2.6 6.1 6.6.6-5 4.3 1.5 6.5L12 17.1l-5.7 3.4L7.8 14l-5-4.3 6.6-.6z',
  flame:
    'M12.5 3c.3 3.6 5.5 5.8 5.5 11a6 6 0 0 1-12 0c0-2.3 1-3.9 2.3-5 .2 1.5.9 2.4 2 2.8C10.3 8.8 10.9 5.5 12.5 3z',
  sword: 'M19.5 4.5h-4l-7.3 7.6 3.7 3.7 7.6-7.3zM6 11.5l6.5 6.5M8.8 15.2l-4.3 4.3',
};

/** The arena's own signs. All but the sword are solid, as they are small and golden. */
@Component({
  selector: 'lb-glyph',
  template: `<svg
    viewBox="0 0 24 24"
    aria-hidden="true"
    [attr.width]="size()"
    [attr.height]="size()"
    [class.solid]="name() !== 'sword'"
  >
    <path [attr.d]="shape()" />
  </svg>`,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
    }
    svg {
      fill: none;
      stroke: currentColor;
      stroke-width: 2;
      stroke-linecap: round;
      stroke-linejoin: round;
    }
    .solid {
      fill: currentColor;
      stroke: none;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ArenaGlyph {
  readonly name = input.required<GlyphName>();
  readonly size = input(20);
  protected readonly shape = computed(() => shapes[this.name()]);
}
