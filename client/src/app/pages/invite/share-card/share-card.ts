/*
 * Lets the student choose a format and what the invite picture reveals, then shares or saves the
 * result. Both choices form one question, and each change to it asks for a new card. The finished
 * picture and its address travel together in `card`, so what is previewed is what leaves the page.
 * Both ways out report through `shareOutcome`.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import type { ReferralSummary } from '#contract/referral';
import { loading } from '#app/core/api/loading';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import type { ShareImageOutcome } from '#app/core/phone/sharing';
import { type InviteCardFormat, inviteCardSizes } from '#app/features/referral/invite-card-layout';
import { type InviteCardOptions, ReferralService } from '#app/features/referral/referral-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ObjectUrls } from '../object-urls';

/**
 * What the student agrees to show, which is every option except the format.
 */
type Privacy = Omit<InviteCardOptions, 'format'>;

const SAVED = 'کارت ذخیره شد.';

/** Composes the picture that invites friends, and shares or saves it. */
@Component({
  selector: 'invite-share-card',
  imports: [Icon, UiButton],
  templateUrl: './share-card.html',
  styleUrl: './share-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ShareCard {
  private readonly referrals = inject(ReferralService);
  private readonly phone = inject(NativeBridgeService);
  /**
   * Not provided here but by the page around it, so the addresses last until that page is left.
   */
  private readonly urls = inject(ObjectUrls);
  readonly mine = input.required<ReferralSummary>();

  protected readonly formats: { id: InviteCardFormat; label: string }[] = [
    { id: 'story', label: 'استوری' },
    { id: 'post', label: 'پست' },
    { id: 'square', label: 'مربع' },
  ];
  protected readonly switches: { id: keyof Privacy; label: string }[] = [
    { id: 'name', label: 'نام من' },
    { id: 'rank', label: 'رتبه‌ام' },
    { id: 'hours', label: 'ساعت مطالعه' },
    { id: 'qrCode', label: 'کد QR' },
  ];

  protected readonly format = signal<InviteCardFormat>('story');
  /**
   * Rank and study hours are personal, so they start unticked and appear only by choice.
   */
  protected readonly privacy = signal<Privacy>({ name: true, rank: false, hours: false, qrCode: true });
  /**
   * Below 1 for a card that is taller than it is wide.
   */
  protected readonly ratio = computed(() => {
    const { width, height } = inviteCardSizes[this.format()];
    return width / height;
  });

  /** None while a newer choice is being drawn, or a card with a rank that was just unticked could be shared. */
  private readonly composed = loading({
    // Reads both signals, so a change to either makes a new question.
    question: () => ({ format: this.format(), ...this.privacy() }),
    ask: options => this.referrals.cardBlob(options),
  });
  protected readonly card = computed(() => {
    const picture = this.composed.data();
    // Undefined while there is no picture, and both ways out stop at that. The address is created
    // once for each picture, since the computed keeps its result.
    return picture && { picture, src: this.urls.create(picture) };
  });
  protected readonly sharing = signal(false);
  protected readonly shareOutcome = signal('');

  protected setFormat(format: InviteCardFormat) {
    this.format.set(format);
  }

  /**
   * Makes a new object, because a signal given the same one again would not notify anybody.
   */
  protected setPrivacy(name: keyof Privacy, value: boolean) {
    this.privacy.update(privacy => ({ ...privacy, [name]: value }));
  }

  protected async shareCard() {
    // Read once before the wait, so a choice made while the share sheet is open does not swap the
    // picture.
    const card = this.card();
    // Also ignores a second tap while the first share is still going on.
    if (!card || this.sharing()) return;
    const { code, link } = this.mine();
    this.sharing.set(true);
    this.shareOutcome.set('');
    const text = `با کد ${code} توی کتاوو ثبت‌نام کن و با هم درس بخونیم.`;
    const outcome = await this.phone.shareImage(card.picture, this.fileName(), 'دعوت به کتاوو', text, link);
    this.sharing.set(false);
    this.shareOutcome.set(describe(outcome));
  }

  protected downloadCard() {
    const card = this.card();
    if (!card) return;
    // Only tells whether the download has started, and the message rests on that.
    const started = this.phone.download(card.picture, this.fileName());
    this.shareOutcome.set(started ? SAVED : 'ذخیره‌سازی ممکن نشد.');
  }

  private fileName(): string {
    return `ketavo-invite-${this.mine().code}.png`;
  }
}

/**
 * Sharing may end as a link or as a download instead of a shared picture, and the student is told
 * which. Other outcomes get no message.
 */
function describe(outcome: ShareImageOutcome): string {
  if (outcome === 'link') return 'لینک دعوت به اشتراک گذاشته شد.';
  return outcome === 'download' ? SAVED : '';
}
