import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { playerIconDrawings } from './player-icon-drawings';

/** The signs of the music controls. They show left and right as every player does, in any language. */
@Component({
  selector: 'app-player-icon',
  templateUrl: './player-icon.html',
  styleUrl: './player-icon.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'aria-hidden': 'true', '[style.width.px]': 'size()', '[style.height.px]': 'size()' },
})
export class PlayerIcon {
  readonly name = input.required<string>();
  readonly size = input(18);
  protected readonly drawing = computed(() => playerIconDrawings.get(this.name()));
}
