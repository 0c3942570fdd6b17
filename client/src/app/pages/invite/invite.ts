/*
 * Loads the student's referral record, the list of invitees and the QR picture for the invite
 * page. The record and the list are asked for independently, while the QR code waits for the
 * record. Pictures become object URLs through a holder provided here, which the share card also
 * uses and which revokes them when the page goes.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import type { ReferralInvitee } from '#contract/referral';
import { loading } from '#app/core/api/loading';
import { copyText } from '#app/core/copy-text';
import { temporary } from '#app/core/temporary';
import { ReferralService } from '#app/features/referral/referral-service';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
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
  imports: [Fa, Icon, PageHeader, ProfileAvatar, RedeemCode, SectionState, ShareCard, Spinner, Xp],
  providers: [ObjectUrls],
  templateUrl: './invite.html',
  styleUrl: './invite.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Invite {
  private readonly referrals = inject(ReferralService);
  private readonly urls = inject(ObjectUrls);

  protected readonly mine = loading({ ask: () => this.referrals.getMine(), fallback: FAILED });
  private readonly invited = loading({ ask: () => this.referrals.getInvitees() });
  /**
   * An empty list until an answer has come, so the template can go through it at once.
   */
  protected readonly invitees = computed(() => this.invited.data() ?? []);
  private readonly qr = loading({
    // Turns the record into a plain `true`: the picture depends on the record being there, not on
    // what it says.
    question: () => this.mine.data() && true,
    ask: () => this.referrals.qrBlob(420),
  });
  /**
   * A computed keeps its result, so one picture gets one address however often the template reads
   * it.
   */
  protected readonly qrSrc = computed(() => {
    const picture = this.qr.data();
    return picture ? this.urls.create(picture) : '';
  });
  protected readonly copied = temporary<'کد' | 'لینک' | null>(null, COPIED_MS);

  /**
   * The QR code is not reloaded here, as it follows from the record.
   */
  protected load() {
    this.mine.reload();
    this.invited.reload();
  }

  protected async copy(text: string, which: 'کد' | 'لینک') {
    // Names the button whose text was copied. A failed copy shows null, so no success is claimed.
    this.copied.show((await copyText(text)) ? which : null);
  }

  /**
   * The status may come as a name or as a number, and both forms are accepted.
   */
  protected isActivated({ status }: ReferralInvitee): boolean {
    return status === 'Activated' || status === 1;
  }
}
