/*
 * Renders a whole landing page from one content object, so the pages for schools and parents share
 * their layout and behaviour. Its own state is small: whether the menu is open and which question
 * is unfolded. Styles are left unscoped, which lets them reach the phone that the outer component
 * projects into the page.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  Injector,
  input,
  signal,
  ViewEncapsulation,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { toPersianDigits } from '#contract/rules/digits';
import { AppConfigService } from '#app/core/config/app-config-service';
import { BackToTop } from '#app/legal/public/back-to-top';
import { MaintenanceNotice } from '#app/legal/public/maintenance-notice';
import { maker, trust } from '#app/legal/public/operator-links';
import { TrustSeal } from '#app/legal/public/trust-seal';
import { CountUp } from '#app/shared/motion/count-up';
import { FillOnView } from '#app/shared/motion/fill-on-view';
import { Reveal } from '#app/shared/motion/reveal';
import { scrollIntoViewById } from '#app/shared/motion/scrolling';
import { currentJalaliYear } from '#app/shared/persian/jalali';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import type { AudienceContent } from './audience-content';
import { glyphs } from './glyphs';
import { placeAround } from './radial';

/** The page that presents one of the panels, for schools or for parents; its phone stands in the content. */
@Component({
  selector: 'app-audience-page',
  imports: [BackToTop, CountUp, FillOnView, Icon, MaintenanceNotice, Reveal, RouterLink, TrustSeal, UiButton],
  templateUrl: './audience-page.html',
  styleUrls: [
    '../../legal/public/front-door/page.css',
    '../../legal/public/front-door/stage.css',
    '../../legal/public/front-door/screens.css',
    '../../legal/public/front-door/sections.css',
    './audience-page.css',
    './features.css',
    './points.css',
    './narrow.css',
  ],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'lp' },
})
export class AudiencePage {
  /**
   * scrollTo runs outside an injection context, where afterNextRender needs to be handed an
   * injector.
   */
  private readonly injector = inject(Injector);
  readonly content = input.required<AudienceContent>();
  protected readonly maintenance = inject(AppConfigService).maintenance;
  /**
   * Imported constants are repeated as members here because the template can't see imports.
   */
  protected readonly glyphs = glyphs;
  protected readonly seal = trust.seal;
  protected readonly maker = maker;
  protected readonly year = toPersianDigits(currentJalaliYear());
  protected readonly menuOpen = signal(false);
  /** The one question whose answer is shown, by its place, or null. */
  protected readonly openFaq = signal<number | null>(0);
  /**
   * Adds to each point the transforms for its place on the ring. With 6 points the first stands at
   * -90 degrees and the second at -30. An empty list never reaches the division by its length.
   */
  protected readonly benefits = computed(() => {
    const { points } = this.content().benefits;
    return points.map((point, index) => ({ ...point, ...placeAround(index, points.length) }));
  });
  /**
   * Turns a place counted from 0 into a number counted from 1, in Persian digits.
   */
  protected readonly numberOf = (index: number) => toPersianDigits(index + 1);

  protected scrollTo(id: string) {
    // Closing comes first, so the render waited for below already includes the closed menu and the
    // target's final position.
    this.menuOpen.set(false);
    // Not before the menu is gone, which pushes the page down.
    afterNextRender(() => scrollIntoViewById(id), { injector: this.injector });
  }

  protected toggleFaq(index: number) {
    // Choosing the open question closes it; choosing another moves the single open place there, so
    // two are never open together.
    this.openFaq.update(open => (open === index ? null : index));
  }
}
