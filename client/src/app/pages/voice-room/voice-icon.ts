/*
 * Draws one of a few line icons by name, in the colour of the text around it. The host sets width
 * and height in pixels and the svg fills it. With a label the drawing is announced as an image of
 * that name; without one it is hidden from screen readers.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/**
 * Each value is the `d` of a single path in a 24 by 24 view box, stroked and never filled, so all
 * lines of an icon have to fit in one string.
 */
const drawings = {
  mic: 'M12 3a3 3 0 0 1 3 3v5a3 3 0 0 1-6 0V6a3 3 0 0 1 3-3zM5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3',
  'mic-off':
    'M15 9V6a3 3 0 0 0-5.7-1.3M9 9v2a3 3 0 0 0 4.8 2.4M5.5 11.5a6.5 6.5 0 0 0 10.7 5M18.5 11.5c0 .8-.1 1.5-.4 2.2M12 18v3M4 4l16 16',
  speaker: 'M3 9.5v5h3.5l5 4.3V5.2l-5 4.3zM15.2 9a4.2 4.2 0 0 1 0 6M18.2 6a8.5 8.5 0 0 1 0 12',
  'speaker-off': 'M6.5 9.5H3v5h3.5l5 4.3V12M11.5 7V5.2l-1 .9M16 9a4.2 4.2 0 0 1 1.2 3.5M4 4l16 16',
  'hang-up':
    'M11 14.2a14 14 0 0 0 3 2l1.8-1.9 4.2 1.5v2.5a2 2 0 0 1-2.2 2 17 17 0 0 1-9.5-4.2M5.7 12.7A17 17 0 0 1 3.7 6a2 2 0 0 1 2-2.2h2.5L9.7 8 8 9.8M20 4L4 20',
};
/**
 * Taken from the table, so a new drawing adds its name to the type by itself.
 */
export type VoiceIconName = keyof typeof drawings;

/** The drawings that only a call needs. */
@Component({
  selector: 'voice-icon',
  template: `
    <svg
      viewBox="0 0 24 24"
      focusable="false"
      [attr.role]="label() ? 'img' : null"
      [attr.aria-label]="label()"
      [attr.aria-hidden]="label() ? null : true"
    >
      <path [attr.d]="drawing()" />
    </svg>
  `,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
    }

    svg {
      width: 100%;
      fill: none;
      stroke: currentColor;
      stroke-linecap: round;
      stroke-linejoin: round;
      stroke-width: 2;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[style.width.px]': 'pixels()', '[style.height.px]': 'pixels()' },
})
export class VoiceIcon {
  readonly name = input.required<VoiceIconName>();
  /**
   * A string is accepted too, so that a template can write it as a plain attribute.
   */
  readonly size = input<number | string>(24);
  /** Read out in its place; without it the icon is decoration. */
  readonly label = input<string | null>(null);
  /**
   * The string '32' gives 32, while 0 and anything that isn't a number fall back to 24.
   */
  protected readonly pixels = computed(() => Number(this.size()) || 24);
  protected readonly drawing = computed(() => drawings[this.name()]);
}
