import { Directive, input, output } from '@angular/core';

/**
 * On or off. It shows what `checked` says, also when its owner refuses a change.
 *
 *     <button appSwitch aria-label="یادآور" [(checked)]="reminder"></button>
 */
@Directive({
  selector: 'button[appSwitch]',
  host: {
    type: 'button',
    class: 'switch',
    role: 'switch',
    '[attr.aria-checked]': 'checked()',
    '(click)': 'checkedChange.emit(!checked())',
  },
})
export class Switch {
  readonly checked = input.required<boolean>();
  readonly checkedChange = output<boolean>();
}
