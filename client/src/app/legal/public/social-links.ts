import { booleanAttribute, ChangeDetectionStrategy, Component, input, signal } from '@angular/core';
import { socialHandle, socialLinks, type SocialLink } from './social-networks';

/** Where the product can be followed: a row of round icons, or cards with name and account. */
@Component({
  selector: 'app-social-links',
  templateUrl: './social-links.html',
  styleUrl: './social-links.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SocialLinks {
  readonly wide = input(false, { transform: booleanAttribute });
  protected readonly links = socialLinks;
  protected readonly handle = socialHandle;
  /** Networks whose picture didn't load: a letter stands in for it. */
  protected readonly missing = signal<ReadonlySet<SocialLink['key']>>(new Set());

  protected labelOf(name: string) {
    return `${name} کتاوو` + (this.handle && `، \u200e@${this.handle}`);
  }

  protected markMissing(key: SocialLink['key']) {
    this.missing.update(missing => new Set(missing).add(key));
  }
}
