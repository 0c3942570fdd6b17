/*
 * Draws a time text sign by sign, giving digits a fixed width so that the clock does not jitter as
 * they change. Screen readers skip the single signs and get the whole text as the label.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** A clock whose digits keep their places. */
@Component({
  selector: 'tool-clock',
  template: `@for (sign of text(); track $index) {
    <span aria-hidden="true" [class.digit]="sign !== ':'">{{ sign }}</span>
  }`,
  styles: `
    :host {
      display: block;
      direction: ltr;
      font-size: 3rem;
      font-weight: 300;
      line-height: 1.15;
      white-space: nowrap;
    }

    .digit {
      display: inline-block;
      width: 0.565em;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'timer', '[attr.aria-label]': 'text()' },
})
export class ToolClock {
  readonly text = input.required<string>();
}
