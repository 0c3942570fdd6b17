import {
  booleanAttribute,
  computed,
  Directive,
  ElementRef,
  inject,
  input,
  type OnDestroy,
  signal,
} from '@angular/core';
import { rovingKeyIndex } from './roving-key-index';

/**
 * One choice out of a few buttons, by keyboard too. The owner says which is checked and hears the clicks.
 *
 *     <div appRadioGroup aria-label="ظرفیت">
 *       <button appRadio class="chip" [checked]="capacity() === 10" (click)="capacity.set(10)">۱۰</button>
 *     </div>
 */
@Directive({ selector: '[appRadioGroup]', host: { role: 'radiogroup', '(keydown)': 'move($event)' } })
export class RadioGroup {
  readonly radios = signal<readonly Radio[]>([]);
  /** The only one that the tab key reaches. */
  readonly tabStop = computed(() => this.radios().find(radio => radio.checked()) ?? this.radios()[0]);

  protected move(event: KeyboardEvent) {
    const radios = this.radios();
    const selected = radios.findIndex(radio => radio.checked());
    const next = rovingKeyIndex(event.key, selected < 0 ? null : selected, radios.length);
    if (next === null) return;
    event.preventDefault();
    radios[next]?.choose();
  }
}

@Directive({
  selector: 'button[appRadio]',
  host: {
    type: 'button',
    role: 'radio',
    '[attr.aria-checked]': 'checked()',
    '[tabIndex]': 'group.tabStop() === this ? 0 : -1',
  },
})
export class Radio implements OnDestroy {
  readonly checked = input(false, { transform: booleanAttribute });
  protected readonly group = inject(RadioGroup);
  private readonly button = inject<ElementRef<HTMLButtonElement>>(ElementRef).nativeElement;

  constructor() {
    this.group.radios.update(radios => [...radios, this]);
  }

  choose() {
    this.button.focus();
    this.button.click();
  }

  ngOnDestroy() {
    this.group.radios.update(radios => radios.filter(radio => radio !== this));
  }
}
