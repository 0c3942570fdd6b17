import { ChangeDetectionStrategy, Component, inject, input, model, output } from '@angular/core';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Ring } from '#app/shared/widgets/ring/ring';
import { SessionStopwatch } from '../session-stopwatch';

/** The running session over the whole screen: the time alone, and what one may want while studying. */
@Component({
  selector: 'study-session-view',
  imports: [Icon, Modal, Overlay, Ring],
  templateUrl: './session-view.html',
  styleUrl: './session-view.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SessionView {
  readonly subject = input.required<string>();
  readonly time = input.required<string>();
  /** What is done of today's goal, from 0 to 1. */
  readonly goalShare = input.required<number>();
  readonly ending = input.required<boolean>();
  readonly notes = model.required<string>();
  readonly end = output();

  protected readonly stopwatch = inject(SessionStopwatch);

  protected togglePause() {
    if (this.stopwatch.running()) this.stopwatch.pause();
    else this.stopwatch.resume();
  }
}
