import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { BackButton } from '#app/shared/widgets/back-button/back-button';

/** Stands above the pages that a visitor opens without signing in. */
@Component({
  selector: 'app-public-header',
  imports: [BackButton, RouterLink],
  templateUrl: './public-header.html',
  styleUrl: './public-header.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PublicHeader {
  /** Where "back" leads when no page of the app came before. */
  readonly fallback = input('/');
  readonly showBack = input(true);
}
