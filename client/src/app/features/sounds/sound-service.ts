import { Injectable, signal } from '@angular/core';
import { storage } from '#app/core/storage';

interface Tone {
  /** Hz */
  pitch: number;
  /** Seconds after the cue's start. */
  at: number;
  seconds: number;
  gain?: number;
}

/** C5, E5, G5 and C6, rising. */
const CUES = {
  phaseDone: [
    { pitch: 523.25, at: 0, seconds: 1.1 },
    { pitch: 659.25, at: 0.18, seconds: 1.1 },
    { pitch: 783.99, at: 0.36, seconds: 1.1 },
  ],
  sessionSaved: [
    { pitch: 523.25, at: 0, seconds: 0.7 },
    { pitch: 659.25, at: 0.1, seconds: 0.7 },
    { pitch: 783.99, at: 0.2, seconds: 0.8 },
    { pitch: 1046.5, at: 0.32, seconds: 0.9, gain: 0.22 },
  ],
} satisfies Record<string, Tone[]>;
export type SoundCue = keyof typeof CUES;

const STORAGE_KEY = 'ketavo_sound';
const GAIN = 0.28;

/** Short chimes, made on the spot. Where sound isn't there or not allowed yet, they stay silent. */
@Injectable({ providedIn: 'root' })
export class SoundService {
  private readonly _enabled = signal(storage.read(STORAGE_KEY) !== '0');
  readonly enabled = this._enabled.asReadonly();
  private context?: AudioContext;

  setEnabled(on: boolean) {
    this._enabled.set(on);
    storage.write(STORAGE_KEY, on ? '1' : '0');
  }

  /** For the press that leads to a cue: some browsers allow no sound that was not asked for at a press. */
  prepare(): AudioContext | undefined {
    if (!this.enabled()) return undefined;
    const context = (this.context ??= createContext());
    if (context && context.state !== 'running') context.resume().catch(() => undefined);
    return context;
  }

  play(cue: SoundCue) {
    const context = this.prepare();
    // One that has only been asked to run would play the cue late.
    if (context?.state === 'running') for (const tone of CUES[cue]) playTone(context, tone);
  }
}

function createContext(): AudioContext | undefined {
  const { AudioContext, webkitAudioContext } = window as Partial<
    Record<'AudioContext' | 'webkitAudioContext', typeof window.AudioContext>
  >;
  try {
    return new (AudioContext ?? webkitAudioContext!)();
  } catch {
    return undefined;
  }
}

function playTone(context: AudioContext, { pitch, at, seconds, gain = GAIN }: Tone) {
  const start = context.currentTime + at;
  const end = start + seconds;
  const volume = context.createGain();
  volume.gain.setValueAtTime(0, start);
  volume.gain.linearRampToValueAtTime(gain, start + 0.04);
  volume.gain.setValueAtTime(gain, start + Math.min(0.15, seconds / 2));
  volume.gain.exponentialRampToValueAtTime(0.001, end);
  volume.connect(context.destination);

  const oscillator = context.createOscillator(); // a sine unless told otherwise
  oscillator.frequency.value = pitch;
  oscillator.connect(volume);
  oscillator.start(start);
  oscillator.stop(end);
}
