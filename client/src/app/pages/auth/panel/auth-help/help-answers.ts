/*
 * Looks up the questions for the topic it is given and hands them to the template. The lookup is
 * computed, so another topic swaps the list in place.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { helpQuestions, type HelpTopic } from './help-questions';

/** The questions of a topic, each with its answer folded away. */
@Component({
  selector: 'app-help-answers',
  imports: [Icon],
  templateUrl: './help-answers.html',
  styleUrl: './help-answers.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class HelpAnswers {
  readonly topic = input.required<HelpTopic>();
  protected readonly questions = computed(() => helpQuestions[this.topic()]);
}
