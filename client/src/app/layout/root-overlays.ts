/*
 * Places the app-wide overlays and loads the rarer ones as separate chunks. The offline banner,
 * the update prompt and the toast are always in the template; the other five appear while a signal
 * of their service says so. The constructor tells the prompt gate what code each prompt needs.
 * With view encapsulation off, the stylesheet applies to the whole document.
 */
import { ChangeDetectionStrategy, Component, inject, ViewEncapsulation } from '@angular/core';
import { InstallService } from '#app/core/install/install-service';
import { PromptGate } from '#app/features/prompts/prompt-gate';
import { PushPromptScheduler } from '#app/features/push/prompt/push-prompt-scheduler';
import { StoreRatingPromptService } from '#app/features/rating/store-rating-prompt-service';
import { WidgetPromoService } from '#app/features/timer/widget/widget-promo-service';
import { LegalSheetService } from '#app/legal/legal-sheet-service';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { NotificationToast } from './notification-toast/notification-toast';
import { OfflineBanner } from './offline-banner/offline-banner';
import { UpdatePrompt } from './updates/update-prompt/update-prompt';

/** What may lie over any screen, also over those of visitors, and the styles that few need. */
@Component({
  selector: 'app-root-overlays',
  imports: [LazyPart, NotificationToast, OfflineBanner, UpdatePrompt],
  template: `
    <app-offline-banner /><app-update-prompt />
    @if (pushPrompt.panel()) {
      <ng-template [appLazyPart]="pushQuestion" />
    }
    @if (widgetPromo.open()) {
      <ng-template [appLazyPart]="widgetOffer" />
    }
    @if (install.guideOpen()) {
      <ng-template [appLazyPart]="installGuide" />
    }
    @if (rating.open()) {
      <ng-template [appLazyPart]="ratingPrompt" />
    }
    @if (legal.target()) {
      <ng-template [appLazyPart]="legalSheet" />
    }
    <app-notification-toast />
  `,
  styleUrl: '../../styles/forced-colors.css',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RootOverlays {
  protected readonly pushPrompt = inject(PushPromptScheduler);
  protected readonly widgetPromo = inject(WidgetPromoService);
  protected readonly install = inject(InstallService);
  protected readonly rating = inject(StoreRatingPromptService);
  protected readonly legal = inject(LegalSheetService);

  /**
   * Each lazy part pairs an import with the choice of the component in it. The import stays inside
   * a function, or the chunk would be fetched at the start.
   */
  protected readonly pushQuestion = lazyPart(
    () => import('./push/push-prompt'),
    ({ PushPrompt }) => PushPrompt,
  );
  protected readonly widgetOffer = lazyPart(
    () => import('./widget-promo/widget-promo'),
    ({ WidgetPromo }) => WidgetPromo,
  );
  /**
   * Carries a `close` besides the loading, so that the lazy part can end the guide through its
   * service.
   */
  protected readonly installGuide = {
    ...lazyPart(
      () => import('./install/install-guide'),
      ({ InstallGuide }) => InstallGuide,
    ),
    close: () => this.install.closeGuide(),
  };
  /**
   * Opened by a target in the legal service, not by the prompt gate, so nothing is registered for
   * it below.
   */
  protected readonly legalSheet = {
    ...lazyPart(
      () => import('../legal/sheet/legal-sheet'),
      ({ LegalSheet }) => LegalSheet,
    ),
    close: () => this.legal.close(),
  };
  protected readonly ratingPrompt = lazyPart(
    () => import('./rating-prompt/rating-prompt'),
    ({ RatingPrompt }) => RatingPrompt,
  );

  /**
   * These keys tie a prompt to its code; the gate decides when to call the functions.
   */
  constructor() {
    const gate = inject(PromptGate);
    // Push has two faces, the question and the nudge, and both must be there. The nudge isn't
    // placed by this template, so it is imported directly.
    gate.needs('push', () => Promise.all([this.pushQuestion.load(), import('./push/push-nudge')]));
    // Handed over without being called, and apart from its object, so `load` must work without
    // `this`.
    gate.needs('widget', this.widgetOffer.load);
    // Needs the card, which is a different component from the guide above.
    gate.needs('install', () => import('./install/install-card'));
    gate.needs('rating', this.ratingPrompt.load);
  }
}
