import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import { Overlay } from '#app/shared/modals/overlay';
import { popupPlace } from '#app/shared/modals/popup-place';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';

const PANEL = { width: 232, height: 300, edge: 10 };
/** In narrower windows the list is a sheet. */
const PANEL_FROM = 640;

/** A chip with the chosen value of one filter, which opens the list of all. An empty value is no filter. */
@Component({
  selector: 'app-filter-select',
  imports: [Backdrop, Icon, Overlay],
  templateUrl: './filter-select.html',
  styleUrl: './filter-select.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FilterSelect {
  readonly options = input<readonly string[]>([]);
  readonly value = input('');
  readonly allLabel = input('همه');
  readonly changed = output<string>();
  /** While the list is open: where it stands, or null for a sheet. */
  protected readonly open = signal<{ place: ReturnType<typeof popupPlace> | null } | null>(null);

  protected toggle(chip: HTMLElement) {
    if (this.open()) return this.close();
    const viewport = { width: innerWidth, height: innerHeight };
    const isSheet = viewport.width < PANEL_FROM;
    this.open.set({ place: isSheet ? null : popupPlace(chip.getBoundingClientRect(), viewport, PANEL) });
  }

  protected close() {
    this.open.set(null);
  }

  protected pick(option: string) {
    this.close();
    if (option !== this.value()) this.changed.emit(option);
  }
}
