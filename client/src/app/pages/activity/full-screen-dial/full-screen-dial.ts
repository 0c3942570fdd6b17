/*
 * Shows either timer on the whole screen and lets a tap on the dial run or pause it. The kind
 * input decides which half of the shared timer service is read, and the running state, subject,
 * colour and labels are computed from that. Leaving and stopping are only reported through
 * outputs, so the parent carries them out.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { focusDialHintKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';
import { temporary } from '#app/core/temporary';
import { FocusPlayer } from '#app/features/music/focus-player/focus-player';
import { TimerControls } from '#app/features/timer/controls/timer-controls';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { BuildLater } from '#app/shared/motion/build-later';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Ring } from '#app/shared/widgets/ring/ring';
import { ClockTime } from '#app/shared/widgets/clock-time/clock-time';
import { PhaseName } from '../clock/phase-name/phase-name';
import { SessionDots } from '../clock/session-dots/session-dots';
import { SubjectList } from '../subject-picker/subject-list';

/** One tap may arrive twice. */
const TAP_GAP_MS = 400;
const FLASH_MS = 650;

/** A timer alone, on ink. */
@Component({
  selector: 'full-screen-dial',
  imports: [
    BuildLater,
    ClockTime,
    FocusPlayer,
    Icon,
    Modal,
    Overlay,
    PhaseName,
    Ring,
    SessionDots,
    TimerControls,
  ],
  templateUrl: './full-screen-dial.html',
  styleUrl: './full-screen-dial.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FullScreenDial {
  /** The pomodoro or the stopwatch. */
  readonly kind = input.required<'pom' | 'live'>();
  readonly exit = output();
  readonly stop = output();
  protected readonly timer = inject(ActivityTimerService);
  private readonly subjects = inject(SubjectList);
  private readonly phone = inject(NativeBridgeService);

  protected readonly isPomodoro = computed(() => this.kind() === 'pom');
  protected readonly isRunning = computed(() =>
    this.isPomodoro() ? this.timer.pomRunning() : this.timer.liveRunning(),
  );
  protected readonly subject = computed(() =>
    this.isPomodoro() ? this.timer.pomSubject() : this.timer.liveSubject(),
  );
  protected readonly color = computed(() => this.subjects.subjectColor(this.subject()));
  protected readonly dialLabel = computed(() => {
    if (this.isRunning()) return 'توقف تایمر';
    // A paused pomodoro always offers to continue, while the stopwatch does so only once it has
    // elapsed time; at 0 it offers to start.
    return this.isPomodoro() || this.timer.liveElapsed() ? 'ادامه تایمر' : 'شروع تایمر';
  });
  protected readonly caption = computed(() => {
    if (this.isPomodoro()) return this.timer.pomPhase() === 'work' ? 'پومودورو' : 'استراحت';
    return this.isRunning() ? 'در حال مطالعه' : 'متوقف';
  });

  /**
   * Read from storage once, when the dial is built; the signal carries it from there.
   */
  protected readonly dialHintSeen = signal(storage.read(focusDialHintKey) === '1');
  /** What the last tap did, shown for a moment. */
  protected readonly dialFlash = temporary<'play' | 'pause' | null>(null, FLASH_MS);
  private lastDialTap = 0;

  protected toggleFromDial() {
    const now = Date.now();
    // An ignored tap doesn't move lastDialTap: of taps at 0, 300 and 450 ms, the second is dropped
    // and the third counts. The absolute value keeps the dial working if the device's clock is set
    // back, which would otherwise block taps until it caught up.
    if (Math.abs(now - this.lastDialTap) < TAP_GAP_MS) return;
    this.lastDialTap = now;
    void this.phone.tap();
    if (this.isPomodoro()) this.timer.togglePomodoro();
    else this.timer.toggleLive();

    // Has to come after the toggle, because isRunning would still give the old state before it.
    this.dialFlash.show(this.isRunning() ? 'play' : 'pause');
    this.dialHintSeen.set(true);
    storage.write(focusDialHintKey, '1');
  }
}
