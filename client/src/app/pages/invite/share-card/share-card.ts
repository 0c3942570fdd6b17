import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  type OnInit,
  signal,
} from '@angular/core';
import type { Subscription } from 'rxjs';
import type { ReferralSummary } from '#contract/referral';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import type { ShareImageOutcome } from '#app/core/phone/sharing';
import { type InviteCardFormat, inviteCardSizes } from '#app/features/referral/invite-card-layout';
import { type InviteCardOptions, ReferralService } from '#app/features/referral/referral-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ObjectUrls } from '../object-urls';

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
export class ShareCard implements OnInit {
  private readonly referrals = inject(ReferralService);
  private readonly phone = inject(NativeBridgeService);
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
  protected readonly privacy = signal<Privacy>({ name: true, rank: false, hours: false, qrCode: true });
  protected readonly ratio = computed(() => {
    const { width, height } = inviteCardSizes[this.format()];
    return width / height;
  });

  protected readonly card = signal<{ picture: Blob; src: string } | null>(null);
  protected readonly sharing = signal(false);
  protected readonly shareOutcome = signal('');
  private composing?: Subscription;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.composing?.unsubscribe());
  }

  ngOnInit() {
    this.loadCard();
  }

  protected setFormat(format: InviteCardFormat) {
    if (format === this.format()) return;
    this.format.set(format);
    this.loadCard();
  }

  protected setPrivacy(name: keyof Privacy, value: boolean) {
    this.privacy.update(privacy => ({ ...privacy, [name]: value }));
    this.loadCard();
  }

  private loadCard() {
    this.composing?.unsubscribe(); // or a card with a rank that was just unticked could be shared
    this.card.set(null);
    this.composing = this.referrals.cardBlob({ format: this.format(), ...this.privacy() }).subscribe({
      next: picture => this.card.set({ picture, src: this.urls.create(picture) }),
      error: () => undefined,
    });
  }

  protected async shareCard() {
    const card = this.card();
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
    const started = this.phone.download(card.picture, this.fileName());
    this.shareOutcome.set(started ? SAVED : 'ذخیره‌سازی ممکن نشد.');
  }

  private fileName(): string {
    return `ketavo-invite-${this.mine().code}.png`;
  }
}

function describe(outcome: ShareImageOutcome): string {
  if (outcome === 'link') return 'لینک دعوت به اشتراک گذاشته شد.';
  return outcome === 'download' ? SAVED : '';
}
