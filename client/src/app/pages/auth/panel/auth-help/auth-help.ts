/*
 * Holds a folded help section whose answers are a separate part, loaded lazily.
 */
import { ChangeDetectionStrategy, Component, input, inputBinding, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import type { HelpTopic } from './help-questions';

/** Answers to what people ask here, folded away. */
@Component({
  selector: 'app-auth-help',
  imports: [Icon, LazyPart, RouterLink],
  templateUrl: './auth-help.html',
  styleUrl: './auth-help.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AuthHelp {
  readonly topic = input.required<HelpTopic>();
  protected readonly opened = signal(false);
  /**
   * Bound to the input signal itself, so answers already on the page follow when the topic changes
   * from one step to another.
   */
  protected readonly answers = lazyPart(
    () => import('./help-answers'),
    module => module.HelpAnswers,
    inputBinding('topic', this.topic),
  );
}
