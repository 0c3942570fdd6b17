import { computed, Directive, input } from '@angular/core';
import { inkForAccent, normaliseAccent } from './accent';

/** Gives its host the accent of a profile. The component's styles import `accent.css`. */
@Directive({
  selector: '[appAccented]',
  host: {
    class: 'accented',
    '[style.--accent]': 'appAccented()',
    '[style.--accent-ink]': 'ink()',
  },
})
export class Accented {
  readonly appAccented = input.required({ transform: (color: string) => normaliseAccent(color) });
  protected readonly ink = computed(() => inkForAccent(this.appAccented()));
}
