/*
 * Holds sample options and a starting choice for tabs, steppers, switches and colour buttons. Each
 * choice is a local signal, so nothing picked here is saved or outlives the component.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { ColorButton } from '#app/shared/forms/color-button/color-button';
import { Stepper } from '#app/shared/forms/stepper/stepper';
import { Switch } from '#app/shared/forms/switch';
import { Tabs } from '#app/shared/widgets/tabs/tabs';

@Component({
  selector: 'app-gallery-choices',
  imports: [ColorButton, Stepper, Switch, Tabs],
  templateUrl: './choices.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Choices {
  protected readonly tabs = ['پومودورو', 'ثبت دستی', 'تایمر زنده'];
  /**
   * Three icons for the three tabs, in the same order.
   */
  protected readonly tabIcons = ['timer', 'edit', 'clock'];
  protected readonly tab = signal(1);
  protected readonly lengths = ['۳۰ دقیقه', '۴۵ دقیقه', '۱ ساعت'];
  /**
   * Holds the text itself, one of lengths, where tab holds a number.
   */
  protected readonly length = signal('۴۵ دقیقه');
  protected readonly colors = ['#2563EB', '#0F766E', '#B45309'];
  protected readonly color = signal('#0F766E');
  protected readonly minutes = signal(25);
  protected readonly reminder = signal(true);
}
