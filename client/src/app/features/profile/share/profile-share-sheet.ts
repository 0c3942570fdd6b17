/*
 * Shows a profile's link in a sheet, to be copied, shared by the device or passed on through a
 * ready-made target. The parent feeds in the link and facts of the profile; `shown` picks one of
 * three views from them, and `request` gathers title, text and link for both `targets` and `send`.
 * Outcomes go back through outputs, and `done` fires after a copy or a share that succeeded.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { installPlatform } from '#app/core/install/install-platform';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { profileShareText } from '#app/core/profile/profile-rules';
import { temporary } from '#app/core/temporary';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { Accented } from '../accented';
import { ProfileShareService } from './profile-share-service';
import { type ShareLinkRequest, shareTargets } from './share-targets';

const COPIED_MS = 1800;

/** The link of a profile, to copy or to send. */
@Component({
  selector: 'profile-share-sheet',
  imports: [Accented, Icon, RouterLink, Sheet, UiButton],
  templateUrl: './profile-share-sheet.html',
  styleUrls: ['../card-link.css', './profile-share-sheet.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfileShareSheet {
  private readonly sharing = inject(ProfileShareService);

  readonly url = input<string | null>(null);
  /** The student's own profile. */
  readonly own = input(true);
  readonly isPrivate = input(false);
  readonly hasUsername = input(false);
  readonly fullName = input('');
  readonly accent = input('');
  readonly closed = output();
  readonly goUsername = output();
  readonly goPrivacy = output();
  readonly done = output<'copied' | 'shared'>();

  protected readonly confirmedPrivate = signal(false);
  protected readonly copied = temporary(false, COPIED_MS);
  /** The browser refused to copy, so the student does it by hand. */
  protected readonly manual = signal(false);
  /**
   * Without a link, privacy is not looked at. With one, a private profile stays at 'private' until
   * `confirmedPrivate` is set.
   */
  protected readonly shown = computed(() => {
    if (!this.url()) return 'noLink';
    return this.isPrivate() && !this.confirmedPrivate() ? 'private' : 'ready';
  });
  private readonly request = computed<ShareLinkRequest>(() => ({
    title: this.fullName() || 'کتاوو',
    text: profileShareText(this.fullName(), this.own()),
    url: this.url() ?? '',
  }));
  protected readonly targets = computed(() =>
    shareTargets(this.request(), installPlatform(navigator) === 'ios'),
  );
  /**
   * Worked out once when the sheet is made; on a native platform it is true whatever `navigator`
   * offers.
   */
  protected readonly canSend = inject(NativeBridgeService).isNative || 'share' in navigator;

  private readonly field = viewChild<ElementRef<HTMLInputElement>>('field');

  protected selectAll() {
    this.field()?.nativeElement.select();
  }

  protected async copy() {
    const url = this.url();
    if (!url) return;
    // Cleared first, so that a second try that succeeds does not leave the hint for copying by
    // hand.
    this.manual.set(false);
    if (!(await this.sharing.copy(url))) {
      this.manual.set(true);
      return this.selectAll();
    }
    this.copied.show(true);
    this.done.emit('copied');
  }

  protected async send() {
    // Any result but 'shared' ends here without a word to the parent.
    if ((await this.sharing.share(this.request())) === 'shared') this.done.emit('shared');
  }
}
