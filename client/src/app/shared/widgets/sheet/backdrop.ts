import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Overlay } from '#app/shared/modals/overlay';

/** Darkens the page behind what is open. Whoever takes a click on it for a way out listens for that. */
@Component({
  selector: 'app-backdrop',
  template: '',
  styleUrl: './backdrop.css',
  hostDirectives: [Overlay],
  host: { 'aria-hidden': 'true' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Backdrop {}
