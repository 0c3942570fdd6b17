import { inject, Injectable } from '@angular/core';
import { ActivityTimerService } from '../timer/engine/activity-timer-service';
import { VoiceCallState } from '../voice/voice-call-state';

/** What the student is in the middle of, when nothing may come up by itself. */
@Injectable({ providedIn: 'root' })
export class Occupation {
  private readonly timer = inject(ActivityTimerService);
  private readonly call = inject(VoiceCallState);

  busyWith(): 'timer' | 'call' | 'outside' | 'dialog' | 'typing' | null {
    if (this.timer.active()) return 'timer';
    if (this.call.live()) return 'call';
    if (!document.querySelector('app-shell')) return 'outside';
    if (document.querySelector('dialog[open], [aria-modal="true"]')) return 'dialog';
    // A switch keeps the focus, too, long after it was used.
    return document.activeElement?.matches(':read-write, select') ? 'typing' : null;
  }
}
