import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  inject,
  model,
  output,
  ViewEncapsulation,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { navLinks } from '../nav-links';

/** The page's navigation where the bar has no room for it. */
@Component({
  selector: 'app-landing-drawer',
  imports: [Icon, RouterLink, UiButton],
  templateUrl: './landing-drawer.html',
  styleUrl: './landing-drawer.css',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LandingDrawer {
  readonly open = model(false);
  /** The id of the section to go to. */
  readonly chosen = output<string>();
  protected readonly navLinks = navLinks;

  constructor() {
    effect(() => (document.body.style.overflow = this.open() ? 'hidden' : ''));
    inject(DestroyRef).onDestroy(() => (document.body.style.overflow = ''));
  }

  protected close() {
    this.open.set(false);
  }
}
