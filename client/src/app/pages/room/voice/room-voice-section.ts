/*
 * Turns what is known of a room's voice call into labels for the template. The cause of a block is
 * worked out first, and whether the call is live and which mode is named both follow from it.
 * Whether this student may start the call is a separate matter, explained by its own text.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { RoomVoiceInfo } from '#contract/rooms';
import { faNumber } from '#app/features/rooms/room-display';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';

/** Whether the room's call can be used, why not, and the way into it. */
@Component({
  selector: 'room-voice-section',
  imports: [Icon, Spinner, UiButton],
  templateUrl: './room-voice-section.html',
  styleUrl: './room-voice-section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomVoiceSection {
  /** Null until it is known. */
  readonly voice = input<RoomVoiceInfo | null>(null);
  readonly onlineCount = input(0);
  readonly canStart = input(false);
  readonly isMember = input(false);
  /** Voice is switched on for the whole service. */
  readonly platformVoice = input(true);
  readonly entering = input(false);
  readonly enter = output();

  /** "platform", "room", or a cause that has no words here. */
  protected readonly blockedBy = computed<string | null>(() => {
    const voice = this.voice();
    if (!voice) return null;
    // A reason sent with the voice info settles it, ahead of both switches; the flags below count
    // only when the field is undefined.
    if (voice.disabledReason !== undefined) return voice.disabledReason;
    if (!voice.platformEnabled || !this.platformVoice()) return 'platform';
    return voice.available ? null : 'room';
  });
  /**
   * blockedBy is null for unknown voice too, so voice itself has to be checked as well.
   */
  protected readonly live = computed(() => !!this.voice() && !this.blockedBy());
  protected readonly modeLabel = computed(() => {
    if (!this.live()) return 'غیرفعال';
    return this.voice()?.mode === 'ptt' ? 'با نگه‌داشتن دکمه' : 'میکروفن باز';
  });
  protected readonly presenceLabel = computed(() => {
    const count = this.onlineCount();
    if (count <= 0) return 'الان کسی در اتاق آنلاین نیست.';
    return count === 1 ? 'یک نفر در اتاق حاضر است.' : `${faNumber(count)} نفر در اتاق حاضرند.`;
  });
  protected readonly reason = computed(() => {
    // Nothing is explained while voice is unknown or when the student can start; otherwise the
    // text depends on membership.
    if (!this.voice() || this.canStart()) return null;
    return this.isMember()
      ? 'ورود به ویس چت برای حساب شما فعال نیست.'
      : 'ابتدا عضو اتاق شوید؛ بعد می‌توانید وارد ویس چت شوید.';
  });
}
