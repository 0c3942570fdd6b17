import { computed, Directive, input } from '@angular/core';
import { inkForAccent } from './accent';

/** Gives its host the accent of a profile. The component's styles import `accent.css`. */
@Directive({
  selector: '[appAccented]',
  host: {
    class: 'accented',
    '[style.--accent]': 'appAccented() || null',
    '[style.--accent-ink]': 'ink()',
  },
})
export class Accented {
  /** As `normaliseAccent` gives it. */
  readonly appAccented = input.required<string>();
  protected readonly ink = computed(() => inkForAccent(this.appAccented()));
}
