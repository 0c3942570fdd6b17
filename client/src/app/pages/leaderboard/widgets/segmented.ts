/*
 * Offers a few items of which one is selected, by mouse or keyboard. The selection belongs to the
 * parent: this component emits the picked id, and the parent must pass it back as the value.
 * Names, icons and badges are lists derived from the items in the same order, so one index fits
 * them all.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import { clamp } from '#contract/rules/clamp';
import { Tabs } from '#app/shared/widgets/tabs/tabs';

export interface SegmentItem {
  id: string;
  label: string;
  icon?: string;
  badge?: number;
}

/** One of a few: views as tabs, or a choice as pills. */
@Component({
  selector: 'lb-segmented',
  imports: [Tabs],
  templateUrl: './segmented.html',
  styles: ':host { display: block; }',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '(keydown)': 'move($event)' },
})
export class Segmented {
  readonly items = input.required<readonly SegmentItem[]>();
  readonly value = input.required<string>();
  readonly kind = input<'tabs' | 'pills'>('tabs');
  readonly label = input('');
  readonly panelId = input<string>();
  readonly pick = output<string>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * A value that matches no item gives -1, which is raised to 0, so the first item appears
   * selected.
   */
  protected readonly selected = computed(() =>
    Math.max(
      0,
      this.items().findIndex(({ id }) => id === this.value()),
    ),
  );
  protected readonly names = computed(() => this.items().map(({ label }) => label));
  protected readonly icons = computed(() => this.items().map(({ icon = '' }) => icon));
  protected readonly badges = computed(() => this.items().map(({ badge = 0 }) => badge));

  /** The row runs from right to left and ends at either side. */
  protected move(event: KeyboardEvent) {
    if (event.defaultPrevented) return; // tabs see to most of their keys themselves
    const last = this.items().length - 1;
    const selected = this.selected();
    // Left leads onward because the row runs from right to left. With three items and the last one
    // selected, ArrowLeft gives 3, which the clamp below brings back to 2.
    const next = {
      ArrowLeft: selected + 1,
      ArrowDown: selected + 1,
      ArrowRight: selected - 1,
      ArrowUp: selected - 1,
      Home: 0,
      End: last,
    }[event.key];
    // The comparison is with undefined because 0 is a valid target.
    if (next === undefined) return;
    event.preventDefault();
    const index = clamp(next, 0, last);
    this.pick.emit(this.items()[index]!.id);
    // Buttons are found by their order, so the markup must hold exactly one for each item and no
    // other before them.
    this.host.querySelectorAll('button')[index]?.focus();
  }
}
