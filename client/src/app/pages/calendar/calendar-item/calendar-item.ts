import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { CalendarEvent } from '#contract/calendar';
import { eventColor, evHeight, evTimeLabel, evTop } from '../event-box';

/** A line in a month, one of the whole day, or a box as long as it lasts, in a narrow or a wide column. */
export type ItemLook = 'line' | 'all-day' | 'narrow' | 'wide';

/** Holds its title. The dot is filled for study that was done, and hollow for what is only planned. */
@Component({
  selector: 'button[appCalendarItem]',
  templateUrl: './calendar-item.html',
  styleUrl: './calendar-item.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    type: 'button',
    '[attr.data-look]': 'look()',
    '[attr.data-event]': 'item().id',
    '[class.timed]': 'isTimed()',
    '[title]': 'item().title',
    '[style.--tint]': 'color()',
    '[style.top.px]': 'isTimed() ? top() : null',
    '[style.height.px]': 'isTimed() ? height() : null',
  },
})
export class CalendarItem {
  readonly item = input.required<CalendarEvent>({ alias: 'appCalendarItem' });
  readonly look = input<ItemLook>('line');
  protected readonly isTimed = computed(() => this.look() === 'narrow' || this.look() === 'wide');
  protected readonly color = computed(() => eventColor(this.item()));
  protected readonly top = computed(() => evTop(this.item()));
  protected readonly height = computed(() => evHeight(this.item()));
  protected readonly timeLabel = computed(() => evTimeLabel(this.item()));
  protected readonly badge = computed(
    () => ({ session: 'جلسه', activity: 'فعالیت', event: '' })[this.item().sourceType],
  );
}
