/*
 * Starts the services that run beside every screen and ties them to the session, the router and
 * the network. Prompts go through one gate, which is told first what should hold them back. Parts
 * and pages that fail to load end in a toast, and looks that were lost are fetched again when the
 * line returns. An effect follows the signed-in user and connects or disconnects notifications. It
 * has to be called within an injection context.
 */
import { computed, effect, inject, untracked } from '@angular/core';
import { NavigationError, Router } from '@angular/router';
import { AppearanceService } from './core/appearance/appearance-service';
import { isPageLeaving } from './core/navigation/reload-for-lost-file';
import { NotificationCenterService } from './core/notifications/notification-center-service';
import { whenLineIsBack } from './core/phone/when-line-is-back';
import { SeasonalThemeService } from './core/season/seasonal-theme-service';
import { AuthSessionService } from './core/session/auth-session-service';
import { EngagementTracker } from './features/engagement/engagement-tracker';
import { PromptGate } from './features/prompts/prompt-gate';
import { PushPromptScheduler } from './features/push/prompt/push-prompt-scheduler';
import { PushService } from './features/push/push-service';
import { DebugPrimeService } from './features/rating/debug-prime-service';
import { StoreRatingPromptService } from './features/rating/store-rating-prompt-service';
import { InstallPromptScheduler } from './features/install/install-prompt-scheduler';
import { FinishedStudy } from './features/timer/saving/finished-study';
import { WidgetPromoService } from './features/timer/widget/widget-promo-service';
import { HomeWidgetSync } from './features/timer/widget/home-widget-sync';
import { AppUpdateService } from './layout/updates/app-update-service';
import { LostTaps } from './shared/widgets/lazy-part/lazy-part';

export { RootOverlays } from './layout/root-overlays';

/** Starts what goes along with every screen but need not hold up the first one. */
export function startBackgroundServices() {
  const session = inject(AuthSessionService);
  const notifications = inject(NotificationCenterService);

  const gate = inject(PromptGate);
  const updates = inject(AppUpdateService);
  const push = inject(PushService);
  const rating = inject(StoreRatingPromptService);
  const pushPrompt = inject(PushPromptScheduler);
  // Added before the schedulers begin to watch, so that they find the gate already closed while a
  // notification, its panel or an update is on show.
  gate.addBlocker(() => !!notifications.incoming() || notifications.panelOpen() || updates.available());
  inject(EngagementTracker).watch();
  void inject(DebugPrimeService).init();
  void rating.watch();
  pushPrompt.watch();

  inject(SeasonalThemeService).watch();
  inject(HomeWidgetSync).watch(); // brings the timer with it, which runs on every screen
  inject(FinishedStudy).watch();
  inject(WidgetPromoService).watch();
  inject(InstallPromptScheduler).watch();
  updates.watch();
  const sayLost = (what: string) =>
    notifications.toast(`${what} باز نشد`, 'اینترنت را بررسی کن و دوباره بزن.', 'warning');
  inject(LostTaps).subscribe(() => sayLost('این بخش'));
  inject(Router).events.subscribe(event => {
    // When the page is being left anyway, a failed navigation is no news for the user, so no toast
    // is shown.
    if (event instanceof NavigationError && !isPageLeaving()) sayLost('این صفحه');
  });

  const appearance = inject(AppearanceService);
  const loadLostLook = () => {
    // Both conditions are read at each call, as this runs now and again when the line is back,
    // when the user may have signed out or the looks may have arrived.
    if (session.isAuthenticated() && appearance.wasLost) appearance.loadFromServer().subscribe();
  };
  loadLostLook(); // the line may have been back before this file came
  whenLineIsBack(loadLostLook);

  // Narrowed to the id, so that a change to another field of the user does not run the effect
  // again and reconnect.
  const userId = computed(() => session.isAuthenticated() && session.user()?.id);
  effect(() => {
    const isSignedIn = !!userId();
    // Without `untracked`, each signal read while loading or connecting would become a dependency,
    // and its change would start everything over.
    untracked(() => {
      if (!isSignedIn) return void notifications.disconnect();
      notifications.load();
      void notifications.connect();
      void push.init();
    });
  });
}
