import { Injectable } from '@angular/core';
import type { FocusTrack } from '#contract/study';

/** The system's own controls: on the lock screen, in the notifications, on a headset. */
@Injectable({ providedIn: 'root' })
export class MediaControls {
  /** Without an action the control goes away. */
  bind(control: MediaSessionAction, action: (() => void) | null) {
    attempt(() => navigator.mediaSession.setActionHandler(control, action));
  }

  show(track: FocusTrack | null, playing = false) {
    attempt(() => {
      const { mediaSession } = navigator;
      mediaSession.metadata = track && new MediaMetadata({ title: track.title, artist: track.artist ?? '' });
      mediaSession.playbackState = track ? (playing ? 'playing' : 'paused') : 'none';
    });
  }
}

/** The platform may have none of this, or not every control. */
function attempt(call: () => void) {
  try {
    call();
  } catch {
    // The music plays without them.
  }
}
