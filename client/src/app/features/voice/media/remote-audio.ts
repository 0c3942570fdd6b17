/*
 * Gives each subscribed audio track a hidden element in the page and switches all of them on or
 * off together. The track's volume carries the switch, while the element is also muted whenever an
 * audio context does the mixing. Tracks that come later take over the current setting.
 */
import type { RemoteTrack } from 'livekit-client';

type AudioTrack = RemoteTrack & { setVolume?: (volume: number) => void };

/** Plays what the others say, through hidden elements of the page. */
export class RemoteAudio {
  private readonly tracks = new Map<AudioTrack, HTMLMediaElement>();
  private isOn = true;

  /** Whether the sound is mixed in an audio context: the elements themselves are silent then. */
  constructor(private readonly isMixed: () => boolean) {}

  add(track: AudioTrack) {
    if (String(track.kind) !== 'audio') return;
    const element = track.attach();
    this.tracks.set(track, element);
    track.setVolume?.(this.isOn ? 1 : 0);
    element.autoplay = true;
    element.muted = this.isMixed() || !this.isOn;
    // Something other than this class may raise the volume or unmute the element; while playback
    // is off it is muted again at once.
    element.addEventListener('volumechange', () => {
      if (!this.isOn && !element.muted) element.muted = true;
    });
    element.dataset['voiceRemote'] = track.sid ?? '';
    element.hidden = true;
    document.body.append(element);
  }

  remove(track: AudioTrack) {
    this.tracks.delete(track);
    // Detaching gives back all elements of the track, which are then taken out of the page.
    if (String(track.kind) === 'audio') for (const element of track.detach()) element.remove();
  }

  setOn(on: boolean) {
    this.isOn = on;
    for (const [track, element] of this.tracks) {
      track.setVolume?.(on ? 1 : 0);
      element.muted = this.isMixed() || !on;
    }
  }

  clear() {
    for (const element of this.tracks.values()) {
      // Lets go of the stream, which removing the element alone does not do.
      element.srcObject = null;
      element.remove();
    }
    this.tracks.clear();
  }
}
