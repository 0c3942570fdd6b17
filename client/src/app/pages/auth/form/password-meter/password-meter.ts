/*
 * Derives two independent views of one password: the list of rules it must meet, and a level from
 * 0 to 4 that also goes to the host as an attribute for styling.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { passwordRules } from '#contract/rules/credentials';
import { Icon } from '#app/shared/widgets/icon/icon';
import { passwordStrength, passwordStrengthLabels } from '../password-strength';

/** How strong a new password is, and which of its conditions it fulfils. */
@Component({
  selector: 'app-password-meter',
  imports: [Icon],
  templateUrl: './password-meter.html',
  styleUrl: './password-meter.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.data-level]': 'level()' },
})
export class PasswordMeter {
  readonly value = input.required<string>();
  readonly submitted = input(false);
  protected readonly rules = computed(() => passwordRules(this.value()));
  /**
   * A high level doesn't mean the password is allowed: abcd1! gets 3 while its length rule is
   * still unmet.
   */
  protected readonly level = computed(() => passwordStrength(this.value()));
  /**
   * Level 0, as for an empty password, has an empty label.
   */
  protected readonly label = computed(() => passwordStrengthLabels[this.level()]);
}
