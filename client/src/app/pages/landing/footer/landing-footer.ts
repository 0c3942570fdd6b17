/*
 * Supplies the footer's template with links, operator details and the current Jalali year in
 * Persian digits, read once on creation. The parent is told through an output which section to
 * scroll to, and the union link gets a small window of its own where the browser allows it.
 */
import { ChangeDetectionStrategy, Component, output, signal, ViewEncapsulation } from '@angular/core';
import { RouterLink } from '@angular/router';
import { toPersianDigits } from '#contract/rules/digits';
import { maker, trust } from '#app/legal/public/operator-links';
import { SocialLinks } from '#app/legal/public/social-links';
import { socialHandle, socialLinks } from '#app/legal/public/social-networks';
import { TrustSeal } from '#app/legal/public/trust-seal';
import { currentJalaliYear } from '#app/shared/persian/jalali';
import { Icon } from '#app/shared/widgets/icon/icon';
import { CertificateDialog } from '../certificate/certificate-dialog';
import { navLinks } from '../nav-links';

const UNION_WINDOW =
  'toolbar=no,location=no,statusbar=no,menubar=no,scrollbars=1,resizable=0,width=580,height=600,top=30';

@Component({
  selector: 'app-landing-footer',
  imports: [CertificateDialog, Icon, RouterLink, SocialLinks, TrustSeal],
  templateUrl: './landing-footer.html',
  styleUrl: './landing-footer.css',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LandingFooter {
  /** The id of a section. */
  readonly scrollTo = output<string>();
  protected readonly navLinks = navLinks;
  protected readonly trust = trust;
  protected readonly maker = maker;
  protected readonly handle = socialHandle;
  protected readonly networks = socialLinks;
  protected readonly year = toPersianDigits(currentJalaliYear());
  /**
   * Starts as missing when no badge is configured.
   */
  protected readonly creativeImageMissing = signal(!trust.certificateBadge);

  /** In a small window; where that is blocked or not wanted, the link does what links do. */
  protected openUnion(event: MouseEvent) {
    // Another mouse button or a held key asks the browser for something else, such as a new tab.
    if (event.button || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return;
    const opened = open(trust.union, 'Popup', UNION_WINDOW);
    // A blocked window gives null; returning before preventDefault lets the link navigate.
    if (!opened) return;
    event.preventDefault();
    // Cut afterwards because open() with noopener returns null even on success, which would look
    // like a blocked window.
    opened.opener = null;
  }
}
