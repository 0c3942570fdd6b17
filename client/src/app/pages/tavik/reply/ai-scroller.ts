import { Directive, input, type OnInit } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';

const counts = new Map<string, number>();

/** A part of a reply that may scroll sideways, also by keyboard. Those of a kind are told apart by their numbers. */
@Directive({
  selector: '[aiScroller]',
  host: { class: 'ai-scroller', role: 'region', tabindex: '0', '[attr.aria-label]': 'name()' },
})
export class AiScroller implements OnInit {
  readonly kind = input.required<string>({ alias: 'aiScroller' });
  private place = 0;

  protected name() {
    return this.place > 1 ? `${this.kind()} ${toPersianDigits(this.place)}` : this.kind();
  }

  ngOnInit() {
    this.place = (counts.get(this.kind()) ?? 0) + 1;
    counts.set(this.kind(), this.place);
  }
}
