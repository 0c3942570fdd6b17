/*
 * Checks which tones SoundService starts, and when, against a scripted AudioContext that makes no
 * sound. The service builds its context itself, so the script keeps its state and its notes in
 * static fields that the tests can reach.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SoundService } from './sound-service';

/** Notes which pitches start when. */
class ScriptedAudio {
  static state: AudioContextState = 'running';
  static readonly played: [pitch: number, at: number][] = [];
  currentTime = 10;
  get state() {
    return ScriptedAudio.state;
  }
  /**
   * The await keeps the state 'suspended' until after the current call, as play() checks it right
   * after asking. Without it the first cue would sound at once.
   */
  resume = async () => {
    await Promise.resolve();
    ScriptedAudio.state = 'running';
  };
  createGain() {
    const ramp = () => undefined;
    const gain = { setValueAtTime: ramp, linearRampToValueAtTime: ramp, exponentialRampToValueAtTime: ramp };
    return { gain, connect: ramp };
  }
  createOscillator() {
    const frequency = { value: 0 };
    // Notes the pitch at the moment of starting, so playTone has to set the frequency before it
    // calls start().
    const start = (at: number) => ScriptedAudio.played.push([frequency.value, at]);
    return { frequency, start, connect: () => undefined, stop: () => undefined };
  }
}

beforeEach(() => {
  localStorage.clear();
  ScriptedAudio.played.length = 0;
  vi.stubGlobal('AudioContext', ScriptedAudio);
});
afterEach(() => vi.unstubAllGlobals());

it('plays a rising chime unless the student has turned it off', () => {
  // Only '0' means off, so this value leaves the sound on.
  localStorage.setItem('ketavo_sound', 'false');
  const sounds = new SoundService();
  sounds.play('phaseDone');
  expect(ScriptedAudio.played).toEqual([
    [523.25, 10],
    [659.25, 10.18],
    [783.99, 10.36],
  ]);
  sounds.setEnabled(false);
  sounds.play('phaseDone');
  // A new service reads the stored '0' and stays silent too, so the count remains at the three
  // tones of the first cue.
  new SoundService().play('phaseDone');
  expect(ScriptedAudio.played).toHaveLength(3);
});

it('stays silent until the browser allows sound, and then does not catch up', async () => {
  ScriptedAudio.state = 'suspended';
  const sounds = new SoundService();
  sounds.play('phaseDone');
  await new Promise(resolve => setTimeout(resolve));
  expect(ScriptedAudio.played).toEqual([]);
  // The context runs by now, so this cue's four tones are noted and the dropped three are not.
  sounds.play('sessionSaved');
  expect(ScriptedAudio.played).toHaveLength(4);
});

it('plays the very first cue when it was prepared at a press', async () => {
  ScriptedAudio.state = 'suspended';
  const sounds = new SoundService();
  sounds.prepare();
  await new Promise(resolve => setTimeout(resolve));
  sounds.play('phaseDone');
  expect(ScriptedAudio.played).toHaveLength(3);
});

it('gets by without any sound', () => {
  // Calling new on undefined throws; createContext() catches that and play() finds no context.
  vi.stubGlobal('AudioContext', undefined);
  expect(() => new SoundService().play('phaseDone')).not.toThrow();
});
