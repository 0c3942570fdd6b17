import { DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { ServerTime } from '#app/core/api/server-time';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { storage } from '#app/core/storage';
import { LocalData } from '#app/features/device/local-data';
import { SoundService } from '#app/features/sounds/sound-service';
import { ActivityTimer } from './activity-timer';
import { DeviceClock } from './device-clock';

/** Late enough for the start to show first, soon enough to count as asked for at the press. */
const SOUND_READY_MS = 150;
const TICK_MS = 250;
/** While nobody looks, a record needs no more than a sign of life now and then. */
const SIGN_OF_LIFE_MS = 600_000;

/** The timer of the whole app. It ticks while somebody looks, and wakes for the end of a phase otherwise. */
@Injectable({ providedIn: 'root' })
export class ActivityTimerService extends ActivityTimer {
  private readonly isVisible = signal(document.visibilityState === 'visible');
  private readonly sounds: SoundService;
  private soundTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    const session = inject(AuthSessionService);
    const sounds = inject(SoundService);
    const time = inject(ServerTime);
    const surroundings = { storage, clock: new DeviceClock(), aheadMs: () => time.aheadMs() };
    super({ ...surroundings, ring: () => sounds.play('phaseDone') }, session.user()?.id ?? null);
    this.sounds = sounds;
    inject(LocalData); // what this tab has written must not outlive a clearing in another one
    inject(DestroyRef).onDestroy(() => clearTimeout(this.soundTimer));

    effect(() => {
      const student = session.user()?.id;
      if (student) untracked(() => this.setStudent(student));
    });
    effect(() => {
      this.pomSubject();
      this.liveSubject();
      untracked(() => this.keepSubjects());
    });
    effect(stop => {
      const deadline = this.state.pomodoro.deadline();
      if (deadline === undefined && !this.liveRunning()) return;
      const sync = () => this.sync();
      const ticks = setInterval(sync, this.isVisible() ? TICK_MS : SIGN_OF_LIFE_MS);
      const end = deadline === undefined ? undefined : setTimeout(sync, deadline - Date.now() + 20);
      stop(() => {
        clearInterval(ticks);
        clearTimeout(end);
      });
    });

    const look = () => {
      this.isVisible.set(document.visibilityState === 'visible');
      if (this.isVisible()) this.sync();
    };
    document.addEventListener('visibilitychange', look);
    window.addEventListener('focus', look);
    window.addEventListener('pageshow', look);
    window.addEventListener('pagehide', () => this.keepSubjects());
    window.addEventListener('storage', () => this.isVisible() && this.sync());
  }

  override startPomodoro() {
    clearTimeout(this.soundTimer);
    this.soundTimer = setTimeout(() => this.sounds.prepare(), SOUND_READY_MS);
    super.startPomodoro();
  }
}
