import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { BackButton, type BackButtonTone } from '../back-button/back-button';

/** The first line of a page: back, an icon (slot `icon`), the title, and what can be done (slot `actions`). */
@Component({
  selector: 'app-page-header',
  imports: [BackButton],
  templateUrl: './page-header.html',
  styleUrl: './page-header.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.title]': 'null' }, // the input, written as an attribute, would show as a tooltip
})
export class PageHeader {
  readonly title = input.required<string>();
  readonly subtitle = input('');
  readonly fallback = input('/home');
  readonly tone = input<BackButtonTone>('plain');
  /** 1 for the page's own heading; with any other number it is a second-level one. */
  readonly level = input(1);
}
