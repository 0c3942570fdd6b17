/*
 * Keeps no choice of its own: the parent passes in name, colour and placeholder, and learns from
 * pick, which carries no value, that another subject is wanted.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Shows the chosen subject and asks for another. */
@Component({
  selector: 'app-subject-button',
  imports: [Icon],
  templateUrl: './subject-button.html',
  styleUrl: './subject-button.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SubjectButton {
  readonly name = input('');
  readonly color = input('var(--color-primary)');
  readonly placeholder = input('انتخاب درس...');
  readonly pick = output();
}
