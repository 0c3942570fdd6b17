/*
 * Renders the landing page below its first screen from constant lists and links, and starts the
 * installation of the app from there. Its two outputs tell the parent that this part has rendered
 * and which section to scroll to. Installing goes through the install service, and a signal
 * remembers a yes for the template.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  inject,
  output,
  signal,
  ViewEncapsulation,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { toPersianDigits, twoDigits } from '#contract/rules/digits';
import { InstallService } from '#app/core/install/install-service';
import { apkUrl, hasAndroidApp } from '#app/legal/public/operator-links';
import { Reveal } from '#app/shared/motion/reveal';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { FeatureArt } from '../features/feature-art';
import { features } from '../features/features';
import { landingFaq } from '../landing-faq';
import { ProgressPanel } from '../progress/progress';
import { Showcase } from '../showcase/showcase';
import { StoreLinks } from '../store-links/store-links';

/** The page below its first screen. */
@Component({
  selector: 'app-landing-rest',
  imports: [FeatureArt, Icon, ProgressPanel, Reveal, RouterLink, Showcase, StoreLinks, UiButton],
  templateUrl: './landing-rest.html',
  styleUrls: [
    '../../../legal/public/front-door/sections.css',
    './landing-rest.css',
    './panels.css',
    './closing.css',
    './narrow.css',
  ],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LandingRest {
  readonly arrived = output();
  /** The id of a section. */
  readonly scrollTo = output<string>();
  protected readonly install = inject(InstallService);
  protected readonly features = features;
  protected readonly faq = landingFaq;
  protected readonly apkUrl = apkUrl;
  protected readonly hasAndroidApp = hasAndroidApp;
  /** The visitor has said yes to the browser; it has not confirmed yet. */
  protected readonly installed = signal(false);

  constructor() {
    // Runs once, in the browser, when the elements exist, so a listener can already look up a
    // section here.
    afterNextRender(() => this.arrived.emit());
  }

  /**
   * Counts from one: index 0 becomes ۰۱.
   */
  protected featureNo(index: number) {
    return toPersianDigits(twoDigits(index + 1));
  }

  protected async installPwa(opener: HTMLElement) {
    // Without a browser prompt to show, the guide opens instead and `installed` stays false.
    if (!this.install.canPrompt()) return this.install.openGuide('landing', opener);
    // A refusal changes nothing, so the visitor can try again.
    if (await this.install.promptInstall('landing')) this.installed.set(true);
  }
}
