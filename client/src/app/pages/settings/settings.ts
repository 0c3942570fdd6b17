import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  outputBinding,
  signal,
  ViewEncapsulation,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { AppearanceService } from '#app/core/appearance/appearance-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { AppUpdateService } from '#app/layout/updates/app-update-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { ConfirmDialog } from '#app/shared/widgets/confirm-dialog/confirm-dialog';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { PartPlaceholder } from '#app/shared/widgets/lazy-part/part-placeholder';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { AccountTab } from './account/account-tab';
import { AppearanceTab } from './appearance/appearance-tab';
import { PrivacyTab } from './privacy/privacy-tab';
import { SettingsStore } from './settings-store';
import { type TabId, tabIcons, tabs } from './settings-tabs';
import { SettingsToast, SettingsToasts } from './settings-toast';
import { StudyTab } from './study/study-tab';

/** All that a student can set about the app, a tab for each kind. */
@Component({
  selector: 'app-settings',
  imports: [
    AccountTab,
    AppearanceTab,
    ConfirmDialog,
    Icon,
    LazyPart,
    PartPlaceholder,
    PageHeader,
    PrivacyTab,
    SettingsToast,
    StudyTab,
    UiButton,
  ],
  templateUrl: './settings.html',
  styleUrls: ['./settings.css', './themes.css', './device.css', './layout.css'],
  encapsulation: ViewEncapsulation.None, // the tabs share these styles
  changeDetection: ChangeDetectionStrategy.OnPush,
  providers: [SettingsStore, SettingsToasts],
  host: { class: 'settings-page' },
})
export class Settings {
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly session = inject(AuthSessionService);
  protected readonly store = inject(SettingsStore);
  protected readonly tabs = tabs;
  protected readonly icons = tabIcons;
  protected readonly tab = signal<TabId>('appearance');
  protected readonly confirmLogout = signal(false);
  protected readonly notificationsTab = lazyPart(
    () => import('./notifications/notifications-tab'),
    module => module.NotificationsTab,
  );
  protected readonly dataTab = lazyPart(
    () => import('./data/data-tab'),
    module => module.DataTab,
  );
  protected readonly aboutTab = lazyPart(
    () => import('./about/about-tab'),
    module => module.AboutTab,
    outputBinding('signOut', () => this.confirmLogout.set(true)),
  );

  constructor() {
    this.route.queryParamMap.pipe(takeUntilDestroyed()).subscribe(query => {
      const asked = tabs.find(({ id }) => id === query.get('tab'));
      if (asked) this.tab.set(asked.id);
    });
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() =>
      host.querySelector('.tab-strip [aria-current]')?.scrollIntoView({ block: 'nearest', inline: 'center' }),
    );
    inject(AppearanceService).loadFromServer().subscribe();
    inject(AppUpdateService).check();
  }

  protected selectTab(tab: TabId, button: HTMLElement) {
    this.tab.set(tab);
    button.scrollIntoView({ block: 'nearest', inline: 'center' });
    void this.router.navigate([], {
      relativeTo: this.route,
      queryParams: { tab },
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
  }

  protected logout() {
    this.confirmLogout.set(false);
    void this.session.signOut();
  }
}
