import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
} from '@angular/core';
import { InstallService } from '#app/core/install/install-service';
import { InstallPromptScheduler } from '#app/features/install/install-prompt-scheduler';
import { PushPromptScheduler } from '#app/features/push/prompt/push-prompt-scheduler';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { ActiveRoomSession } from '#app/features/rooms/session/active-room-session';
import { currentUrl } from '#app/core/navigation/current-url';
import { StudyCapsule } from './study-capsule';
import { VoiceCallState } from '#app/features/voice/voice-call-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { TimerBar } from './timer-bar';
import { VoiceCapsule } from './voice-capsule';

const HEIGHT = '--bottom-stack-height';

/** What goes on while the user moves about the app, within reach above the dock. The lowest row stands first. */
@Component({
  selector: 'app-bottom-capsules',
  imports: [Icon, LazyPart, StudyCapsule, TimerBar, VoiceCapsule],
  templateUrl: './bottom-capsules.html',
  styleUrl: './bottom-capsules.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class BottomCapsules {
  protected readonly pushPrompt = inject(PushPromptScheduler);
  protected readonly installPrompt = inject(InstallPromptScheduler);
  protected readonly install = inject(InstallService);
  protected readonly pushNudge = lazyPart(
    () => import('../push/push-nudge'),
    ({ PushNudge }) => PushNudge,
  );
  protected readonly installCard = lazyPart(
    () => import('../install/install-card'),
    ({ InstallCard }) => InstallCard,
  );
  private readonly timer = inject(ActivityTimerService);
  private readonly roomSession = inject(ActiveRoomSession);
  private readonly url = currentUrl();
  protected readonly showStudy = computed(() => this.roomSession.isActive() && this.roomSession.minimized());
  protected readonly call = inject(VoiceCallState);
  protected readonly showVoice = this.call.minimized;
  protected readonly showTimer = computed(() => this.timer.active() && !this.url().startsWith('/activity'));
  protected readonly split = computed(() => this.showVoice() && this.showTimer());

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroy = inject(DestroyRef);
    afterNextRender(() => {
      if (typeof ResizeObserver === 'undefined') return;
      const { style } = document.documentElement;
      const observer = new ResizeObserver(() =>
        style.setProperty(HEIGHT, `${Math.ceil(host.offsetHeight)}px`),
      );
      observer.observe(host);
      destroy.onDestroy(() => {
        observer.disconnect();
        style.removeProperty(HEIGHT);
      });
    });
  }
}
