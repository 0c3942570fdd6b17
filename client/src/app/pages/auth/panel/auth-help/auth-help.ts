import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Icon } from '../../../../shared/widgets/icon/icon';
import { HelpAnswers } from './help-answers';
import type { HelpTopic } from './help-questions';

/** Answers to what people ask here, folded away. */
@Component({
  selector: 'app-auth-help',
  imports: [HelpAnswers, Icon, RouterLink],
  templateUrl: './auth-help.html',
  styleUrl: './auth-help.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AuthHelp {
  readonly topic = input.required<HelpTopic>();
}
