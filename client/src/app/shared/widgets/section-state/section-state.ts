import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import type { SectionPhase } from '#app/core/api/loading';
import { UiButton } from '../button/button';
import { EmptyState } from '../empty-state/empty-state';
import { Icon } from '../icon/icon';

export type { SectionPhase };

/**
 * The four faces of a section that is loaded: its placeholder (`sectionLoading`), the error with a retry, what
 * stands there while it is empty (`sectionEmpty`), and its content. All three live as long as the section.
 */
@Component({
  selector: 'app-section-state',
  imports: [EmptyState, Icon, UiButton],
  templateUrl: './section-state.html',
  styleUrl: './section-state.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SectionState {
  readonly phase = input.required<SectionPhase>();
  /** A title above the message, where a whole page failed. */
  readonly failure = input('');
  readonly message = input('بارگذاری نشد. اینترنت را بررسی کن و دوباره بزن.');
  /** Shown instead of `message`, unless it is empty. */
  readonly serverMessage = input('');
  readonly retryLabel = input('دوباره تلاش کن');
  /** The content is old, as the last refresh failed. */
  readonly stale = input(false);
  readonly retry = output();
}
