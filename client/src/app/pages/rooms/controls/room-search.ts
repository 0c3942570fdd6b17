import { ChangeDetectionStrategy, Component, input, linkedSignal, output } from '@angular/core';
import { cleanSearchQuery } from '#app/shared/persian/search-text';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Says what is typed; the list decides when to search for it. */
@Component({
  selector: 'room-search',
  imports: [Icon],
  templateUrl: './room-search.html',
  styleUrl: './room-search.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'field' },
})
export class RoomSearch {
  readonly value = input('');
  /** What is typed is not searched for yet. */
  readonly tooShort = input(false);
  readonly changed = output<string>();
  readonly committed = output();
  readonly cleared = output();
  /** As it was typed, of which `value` is the cleaned form. */
  protected readonly text = linkedSignal<string, string>({
    source: this.value,
    computation: (value, previous) =>
      previous && cleanSearchQuery(previous.value) === value ? previous.value : value,
  });
  protected readonly minChars = '۲';
  protected readonly maxLength = 40;
}
