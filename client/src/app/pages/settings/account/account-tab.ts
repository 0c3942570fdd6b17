import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { formatJalaliDate } from '#app/shared/persian/dates';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Who is signed in, and where the account's details are changed. */
@Component({
  selector: 'app-account-tab',
  imports: [Icon, RouterLink, UiButton],
  templateUrl: './account-tab.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AccountTab {
  private readonly session = inject(AuthSessionService);
  private readonly user = this.session.user;
  protected readonly fullName = computed(() => this.user()?.fullName || 'کاربر کتاوو');
  protected readonly handle = computed(() => this.user()?.username || 'بدون‌نام‌کاربری');
  /** Undefined until the full record has come: the copy on the device holds only the last digits. */
  protected readonly phone = computed(() =>
    this.session.profileLoaded() ? this.user()?.phone || '—' : undefined,
  );
  protected readonly joinedAt = computed(() => {
    const createdAt = this.user()?.createdAt;
    return createdAt ? formatJalaliDate(createdAt) : '—';
  });
}
