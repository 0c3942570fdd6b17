/*
 * Lets a section be switched between its phases to see how each one looks. Nothing is loaded: the
 * phase is a local signal set by hand.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { type SectionPhase, SectionState } from '#app/shared/widgets/section-state/section-state';
import { Spinner } from '#app/shared/widgets/spinner/spinner';

@Component({
  selector: 'app-gallery-states',
  imports: [EmptyState, Icon, SectionState, Spinner, UiButton],
  templateUrl: './states.html',
  styleUrls: ['./section.css', './states.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class States {
  protected readonly phases: SectionPhase[] = ['loading', 'error', 'empty', 'ready'];
  /**
   * Starts at the error, one of the four phases above.
   */
  protected readonly phase = signal<SectionPhase>('error');
  /**
   * Separate from phase, so it can be combined with each of them.
   */
  protected readonly stale = signal(false);
}
