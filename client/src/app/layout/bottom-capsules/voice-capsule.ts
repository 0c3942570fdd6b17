import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { Router } from '@angular/router';
import { VoiceCallState } from '#app/features/voice/voice-call-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';

/** The way back to the call that goes on, with its microphone. */
@Component({
  selector: 'voice-capsule',
  imports: [Icon, Spinner],
  templateUrl: './voice-capsule.html',
  styleUrls: ['./capsule.css', './voice-capsule.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'capsule', '[class.half]': 'half()' },
})
export class VoiceCapsule {
  private readonly router = inject(Router);
  protected readonly call = inject(VoiceCallState);
  /** Shares its row with another capsule. */
  readonly half = input(false);
  protected readonly opening = signal(false);
  protected readonly state = computed(() => {
    if (!this.call.canSpeak()) return 'حالت شنونده؛ میکروفن غیرفعال است.';
    if (this.call.muted()) return 'بی‌صدا';
    if (this.call.speaking()) return 'در حال صحبت';
    const people = this.call.participants();
    return people > 1 ? `${people} نفر در گفتگو` : 'در گفتگو';
  });

  protected async restore() {
    const roomId = this.call.roomId();
    if (!roomId || this.opening()) return;
    this.opening.set(true);
    try {
      await this.router.navigate(['/rooms', roomId, 'voice']);
    } catch {
      this.call.notice.set('باز کردن گفتگو ممکن نشد. دوباره تلاش کنید.');
    } finally {
      this.opening.set(false);
    }
  }
}
