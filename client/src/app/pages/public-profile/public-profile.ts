import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  Injector,
  runInInjectionContext,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Meta } from '@angular/platform-browser';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import type { PublicProfilePreview } from '#contract/profile';
import { errorStatusOf } from '#app/core/api/error-message';
import { AppConfigService } from '#app/core/config/app-config-service';
import { safeReturnUrl } from '#app/core/navigation/safe-return-url';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { ProfileService } from '#app/core/profile/profile-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { MaintenanceNotice } from '#app/legal/public/maintenance-notice';
import { setPageTags } from '#app/legal/public/page-tags';
import { PublicFooter } from '#app/legal/public/public-footer';
import { PublicHeader } from '#app/legal/public/public-header';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';

/** Where the link of a profile leads a visitor. Whoever is signed in goes on to the profile itself. */
@Component({
  selector: 'app-public-profile',
  imports: [Icon, MaintenanceNotice, ProfileAvatar, PublicFooter, PublicHeader, RouterLink, UiButton],
  templateUrl: './public-profile.html',
  styleUrl: './public-profile.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { dir: 'rtl', lang: 'fa' },
})
export class PublicProfilePage {
  private readonly profiles = inject(ProfileService);
  private readonly session = inject(AuthSessionService);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
  private readonly destroyed = inject(DestroyRef);
  private readonly meta = inject(Meta);

  protected readonly maintenance = inject(AppConfigService).maintenance;
  private readonly handle = readHandle(inject(ActivatedRoute).snapshot.paramMap.get('handle'));
  protected readonly state = signal<'loading' | 'ready' | 'missing' | 'error'>('loading');
  protected readonly preview = signal<PublicProfilePreview | null>(null);
  protected readonly returnUrl = computed(() => {
    const { userId } = this.preview() ?? {};
    return safeReturnUrl(userId && `/users/${userId}`);
  });
  protected readonly reasons = [
    { icon: 'timer', text: 'تایمر تمرکز و ثبت مطالعه' },
    { icon: 'trophy', text: 'میدان رقابت با دوستان' },
    { icon: 'bot', text: 'تاویک، مربی هوش مصنوعی' },
  ];

  constructor() {
    whenLineIsBack(() => this.state() === 'error' && this.load());
    this.load();
  }

  protected load() {
    if (!this.handle) return this.settle('missing');
    this.state.set('loading');
    this.profiles
      .getPublicUserByHandle(this.handle)
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe({
        next: preview => this.show(preview),
        error: (failure: unknown) => {
          const status = errorStatusOf(failure);
          this.settle(status === 0 || (status ?? 0) >= 500 ? 'error' : 'missing');
        },
      });
  }

  private show(preview: PublicProfilePreview | null) {
    if (!preview?.userId) return this.settle('missing');
    if (this.session.isAuthenticated()) {
      const isOwn = this.session.user()?.id === preview.userId;
      const address = isOwn ? '/profile' : `/users/${preview.userId}`;
      return void this.router.navigateByUrl(address, { replaceUrl: true });
    }
    this.preview.set(preview);
    this.settle('ready');
  }

  private settle(state: 'ready' | 'missing' | 'error') {
    this.state.set(state);
    const name = state === 'ready' && this.preview()?.displayName;
    runInInjectionContext(this.injector, () =>
      setPageTags({
        title: `${name || 'پروفایل'} | کتاوو`,
        description: name
          ? `پروفایل ${name} در کتاوو؛ برای دیدن پروفایل کامل وارد شو.`
          : 'کتاوو، سیستم‌عامل یادگیری تو.',
        path: `/u/${this.handle}`,
      }),
    );
    this.meta.updateTag({ name: 'robots', content: state === 'ready' ? 'index, follow' : 'noindex' });
  }
}

/** Links are copied with all kinds of things around the name. */
function readHandle(given: string | null): string {
  return (given ?? '').replace(/[^\w.-]/g, '').slice(0, 30);
}
