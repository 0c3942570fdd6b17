/*
 * A gallery section for buttons, icons and spinners that lives in its template; the class holds no
 * state and handles no events.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';

@Component({
  selector: 'app-gallery-buttons',
  imports: [Icon, Spinner, UiButton],
  templateUrl: './buttons.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Buttons {}
