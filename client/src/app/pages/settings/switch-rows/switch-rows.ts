import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Switch } from '#app/shared/forms/switch';
import { Icon } from '#app/shared/widgets/icon/icon';

export interface SwitchRow<Key extends string = string> {
  key: Key;
  /** The colour of the sign. */
  tone: string;
  icon: string;
  title: string;
  desc: string;
}

/** Settings that are on or off, a row for each. */
@Component({
  selector: 'app-switch-rows',
  imports: [Icon, Switch],
  templateUrl: './switch-rows.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SwitchRows<Key extends string> {
  readonly rows = input.required<SwitchRow<Key>[]>();
  readonly values = input.required<Record<Key, boolean>>();
  readonly disabled = input(false);
  readonly toggled = output<Key>();
}
