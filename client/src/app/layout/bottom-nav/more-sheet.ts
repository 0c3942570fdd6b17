import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Overlay } from '../../shared/motion/overlay';
import { Icon } from '../../shared/widgets/icon/icon';
import type { NavEntry } from '../navigation/destinations';

@Component({
  selector: 'app-more-sheet',
  imports: [Icon, Overlay, RouterLink],
  templateUrl: './more-sheet.html',
  styleUrl: './more-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MoreSheet {
  readonly entries = input.required<readonly NavEntry[]>();
  readonly currentUrl = input.required<string>();
  readonly closed = output();
}
