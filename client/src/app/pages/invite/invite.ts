import { ChangeDetectionStrategy, Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ReferralInvitee, ReferralSummary } from '#contract/referral';
import { envelopeMessage, errorMessage, isUnauthorized } from '#app/core/api/error-message';
import { copyText } from '#app/core/copy-text';
import { ReferralService } from '#app/features/referral/referral-service';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { Xp } from '#app/shared/widgets/xp/xp';
import { ObjectUrls } from './object-urls';
import { RedeemCode } from './redeem-code/redeem-code';
import { ShareCard } from './share-card/share-card';

const FAILED = 'دریافت اطلاعات دعوت ممکن نشد.';
const COPIED_MS = 2000;

/** The student's own invite code in every form, who came through it, and a field for a friend's code. */
@Component({
  selector: 'app-invite',
  imports: [Fa, Icon, PageHeader, ProfileAvatar, RedeemCode, ShareCard, Spinner, Xp],
  providers: [ObjectUrls],
  templateUrl: './invite.html',
  styleUrl: './invite.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Invite {
  private readonly referrals = inject(ReferralService);
  private readonly urls = inject(ObjectUrls);
  private readonly destroyed = inject(DestroyRef);

  protected readonly mine = signal<ReferralSummary | null>(null);
  protected readonly invitees = signal<ReferralInvitee[]>([]);
  protected readonly loading = signal(true);
  protected readonly loadError = signal('');
  protected readonly qrSrc = signal('');
  protected readonly copied = signal<'کد' | 'لینک' | null>(null);
  private copiedTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    this.destroyed.onDestroy(() => clearTimeout(this.copiedTimer));
    this.load();
  }

  protected load() {
    this.loading.set(true);
    this.loadError.set('');
    this.referrals
      .getMine()
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe({
        next: reply => {
          this.loading.set(false);
          if (!reply.success || !reply.data) return this.loadError.set(envelopeMessage(reply, FAILED));
          this.mine.set(reply.data);
          this.loadQr();
        },
        error: (failure: unknown) => {
          this.loading.set(false);
          this.loadError.set(isUnauthorized(failure) ? '' : errorMessage(failure, FAILED));
        },
      });
    this.referrals
      .getInvitees()
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe({
        next: ({ data }) => this.invitees.set(data ?? []),
        error: () => this.invitees.set([]),
      });
  }

  private loadQr() {
    this.referrals
      .qrBlob(420)
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe({ next: picture => this.qrSrc.set(this.urls.create(picture)), error: () => undefined });
  }

  protected async copy(text: string, which: 'کد' | 'لینک') {
    clearTimeout(this.copiedTimer);
    this.copied.set((await copyText(text)) ? which : null);
    this.copiedTimer = setTimeout(() => this.copied.set(null), COPIED_MS);
  }

  protected isActivated({ status }: ReferralInvitee): boolean {
    return status === 'Activated' || status === 1;
  }
}
