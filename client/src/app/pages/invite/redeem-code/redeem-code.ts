/*
 * Takes a friend's code from the link or the keyboard and sends it with the way it came. The field
 * starts with the link's code in capitals, and the trimmed text decides whether it can be sent.
 * The outcome is either the success sentence or the error held by `saving`.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { isUnauthorized } from '#app/core/api/error-message';
import { saving } from '#app/core/api/saving';
import { ReferralService } from '#app/features/referral/referral-service';
import { UiButton } from '#app/shared/widgets/button/button';

const DONE = 'کد ثبت شد. بعد از اولین جلسه مطالعه‌ات، پاداش دعوت‌کننده اعمال می‌شود.';
const FAILED = 'ثبت کد ممکن نشد.';

/** Takes the code of the friend through whom a student came. A link has filled it in already. */
@Component({
  selector: 'invite-redeem-code',
  imports: [UiButton],
  templateUrl: './redeem-code.html',
  styleUrl: './redeem-code.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RedeemCode {
  private readonly referrals = inject(ReferralService);
  /**
   * Kept exactly as it stands in the address, for the comparison in `redeem`.
   */
  private readonly linked = inject(ActivatedRoute).snapshot.queryParamMap.get('code');

  protected readonly redeemCode = signal(this.linked?.toUpperCase() ?? '');
  private readonly trimmed = computed(() => this.redeemCode().trim());
  protected readonly saving = saving();
  protected readonly canRedeem = computed(() => !!this.trimmed() && !this.saving.busy());
  protected readonly redeemOk = signal('');

  protected redeem() {
    // Stops empty codes and a second send while the first is under way.
    if (!this.canRedeem()) return;
    // Clears an earlier success, so it cannot stand beside a new error.
    this.redeemOk.set('');
    const code = this.trimmed();
    // Case matters: a link with 'k7m4pq' fills in 'K7M4PQ', which then counts as 'Manual'.
    this.saving.run(this.referrals.redeem(code, code === this.linked ? 'Link' : 'Manual'), {
      fallback: FAILED,
      done: () => this.redeemOk.set(DONE),
      failed: isUnauthorized,
    });
  }
}
