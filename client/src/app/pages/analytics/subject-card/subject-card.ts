/*
 * Shows how study time is spread over the subjects in the chosen period; the parent supplies both
 * the figures and the period's label.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { SubjectBreakdownEntry } from '#contract/analytics';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { decimal } from '../figures';

@Component({
  selector: 'app-subject-card',
  imports: [EmptyState, Icon],
  templateUrl: './subject-card.html',
  styleUrl: './subject-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class SubjectCard {
  readonly subjectBreakdown = input.required<readonly SubjectBreakdownEntry[]>();
  readonly periodLabel = input.required<string>();
  /**
   * A template can reach members of its class but not imports, so the function is exposed here.
   */
  protected readonly decimal = decimal;
}
