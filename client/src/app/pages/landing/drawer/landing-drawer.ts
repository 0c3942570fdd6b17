import { ChangeDetectionStrategy, Component, model, output, ViewEncapsulation } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Modal } from '#app/shared/modals/modal';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { navLinks } from '../nav-links';

/** The page's navigation where the bar has no room for it. */
@Component({
  selector: 'app-landing-drawer',
  imports: [Icon, Modal, RouterLink, UiButton],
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

  protected close() {
    this.open.set(false);
  }
}
