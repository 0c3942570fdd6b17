import { Directive, ElementRef, inject } from '@angular/core';

/** The Enter key goes to the next input of the form, and submits it only in the last one. */
@Directive({ selector: 'input[appEnterNext]', host: { '(keydown.enter)': 'goOn($event)' } })
export class EnterNext {
  private readonly input = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  protected goOn(event: Event) {
    if ((event as KeyboardEvent).isComposing) return;
    const inputs = Array.from(this.input.form?.querySelectorAll('input') ?? []).filter(
      input => input === this.input || !(input.disabled || input.readOnly || input.type === 'hidden'),
    );
    const next = inputs[inputs.indexOf(this.input) + 1];
    if (!next) return;
    event.preventDefault();
    next.focus();
  }
}
