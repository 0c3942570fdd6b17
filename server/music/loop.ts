import { randomNumbers } from './random';

/** Samples a second: enough for soft sounds, and small. */
export const RATE = 16_000;

export interface Sound {
  /** In seconds from the beginning. */
  at: number;
  /** From 0 to 1. */
  loudness: number;
  /** From -1, left, to 1, right. */
  place?: number;
}

export interface Tone extends Sound {
  /** In Hz. */
  pitch: number;
}

/**
 * A sound for two ears that goes round: what rings beyond its end is heard at its beginning, so that it can be
 * repeated without a seam.
 */
export class Loop {
  readonly left: Float32Array;
  readonly right: Float32Array;

  constructor(readonly length: number) {
    this.left = new Float32Array(length);
    this.right = new Float32Array(length);
  }

  /** Adds what `next` gives, sample by sample, for so many seconds. */
  add({ at, loudness, place = 0 }: Sound, seconds: number, next: (time: number) => number) {
    const count = Math.round(seconds * RATE);
    const angle = ((place + 1) * Math.PI) / 4;
    const [left, right] = [Math.cos(angle) * loudness, Math.sin(angle) * loudness];
    let index = (Math.round(at * RATE) + this.length) % this.length;
    for (let i = 0; i < count; i++) {
      const value = next(i / RATE);
      this.left[index]! += value * left;
      this.right[index]! += value * right;
      index = index + 1 === this.length ? 0 : index + 1;
    }
  }

  /** A string struck through felt: its upper tones go before the lower ones. */
  strike(tone: Tone) {
    const seconds = 7;
    const partials = [1, 2, 3, 4, 5].map(n =>
      oscillator(tone.pitch * n * (1 + 0.0004 * n * n), 3.5 / (1 + 0.9 * n), n ** -2.1),
    );
    this.add(tone, seconds, time => {
      let sum = 0;
      for (const next of partials) sum += next();
      return sum * Math.min(1, time / 0.012, (seconds - time) / 0.5);
    });
  }

  /** A tone that comes and goes slowly, in three voices that are never quite together. */
  swell(tone: Tone, seconds: number) {
    for (const voice of [-1, 0, 1]) {
      const pitch = tone.pitch * (1 + voice * 0.0017);
      const partials = [1, 0.32, 0.12].map((loudness, n) =>
        oscillator(pitch * (n + 1), Infinity, loudness, voice),
      );
      const sound = { ...tone, loudness: tone.loudness / 3, place: (tone.place ?? 0) + voice * 0.6 };
      this.add(sound, seconds, time => {
        let sum = 0;
        for (const next of partials) sum += next();
        const edge = Math.min(1, time / (seconds * 0.4), (seconds - time) / (seconds * 0.4));
        return sum * edge * edge * (3 - 2 * edge);
      });
    }
  }

  /** Adds noise between two pitches. `level` says how loud it is at each second. */
  rustle(seed: number, low: number, high: number, level: (time: number) => number) {
    for (const [channel, samples] of [this.left, this.right].entries()) {
      const random = randomNumbers(seed + channel);
      const noise = new Float32Array(this.length).map(() => random() * 2 - 1);
      const dull = keepBelow(noise, high);
      const rumble = keepBelow(dull, low);
      let loudness = 0;
      for (let i = 0; i < samples.length; i++) {
        if (i % 32 === 0) loudness = level(i / RATE); // the ear does not hear the steps
        samples[i]! += (dull[i]! - rumble[i]!) * loudness;
      }
    }
  }

  /** Lets everything so far ring in a large, soft room. */
  echo(share: number) {
    const { left, right } = this;
    const source = left.map((value, i) => value + right[i]!);
    for (const [channel, samples] of [left, right].entries()) {
      const spread = channel * 0.0005; // the ears stand apart
      let ringing: Float32Array = new Float32Array(this.length);
      for (const delay of COMBS) addReflections(ringing, source, delay + spread);
      for (const delay of [0.0126, 0.01, 0.0077]) ringing = scatter(ringing, delay + spread);
      samples.forEach((value, i) => (samples[i] = value + ringing[i]! * share));
    }
  }

  /** Both channels in whole numbers of 16 bits, of which the lowest `quiet` are 0. */
  samples(loudest: number, quiet: number): Int32Array[] {
    let peak = 0;
    for (const channel of [this.left, this.right]) {
      for (const value of channel) peak = Math.max(peak, Math.abs(value));
    }
    const scale = (loudest * 32_767) / peak / 2 ** quiet;
    return [this.left, this.right].map(
      channel => new Int32Array(channel.map(value => Math.round(value * scale) * 2 ** quiet)),
    );
  }
}

/** Gives a sine wave, sample by sample, that fades to a third in so many seconds. */
export function oscillator(pitch: number, fade: number, loudness: number, phase = 0): () => number {
  const angle = (2 * Math.PI * pitch) / RATE;
  const kept = Math.exp(-1 / (fade * RATE));
  const [turnX, turnY] = [Math.cos(angle) * kept, Math.sin(angle) * kept];
  let [x, y] = [Math.cos(phase) * loudness, Math.sin(phase) * loudness];
  return () => {
    const turned = x * turnX - y * turnY;
    y = x * turnY + y * turnX;
    x = turned;
    return y;
  };
}

// What follows reads the loop twice and writes in the second round, so that its end goes over into its beginning.

const COMBS = [0.0507, 0.0537, 0.058, 0.0615, 0.0645, 0.0677, 0.0707, 0.0734]; // in seconds
const FEEDBACK = 0.86;
const SOFTNESS = 0.35;

/** Without what lies above a pitch. */
function keepBelow(samples: Float32Array, pitch: number): Float32Array {
  const pull = 1 - Math.exp((-2 * Math.PI * pitch) / RATE);
  const out = new Float32Array(samples.length);
  let [first, second] = [0, 0];
  for (let round = 0; round < 2; round++) {
    for (let i = 0; i < samples.length; i++) {
      first += pull * (samples[i]! - first);
      second += pull * (first - second);
      out[i] = second;
    }
  }
  return out;
}

/** What comes back from a wall again and again, each time duller. */
function addReflections(out: Float32Array, samples: Float32Array, delay: number) {
  const line = new Float32Array(Math.round(delay * RATE));
  let [head, dull] = [0, 0];
  for (let round = 0; round < 2; round++) {
    for (let i = 0; i < samples.length; i++) {
      const back = line[head]!;
      if (round) out[i]! += back;
      dull += (1 - SOFTNESS) * (back - dull);
      line[head] = samples[i]! + dull * FEEDBACK;
      head = head + 1 === line.length ? 0 : head + 1;
    }
  }
}

/** Smears single reflections into a haze. */
function scatter(samples: Float32Array, delay: number): Float32Array {
  const line = new Float32Array(Math.round(delay * RATE));
  const out = new Float32Array(samples.length);
  let head = 0;
  for (let round = 0; round < 2; round++) {
    for (let i = 0; i < samples.length; i++) {
      const back = line[head]!;
      out[i] = back - samples[i]! * 0.5;
      line[head] = samples[i]! + out[i]! * 0.5;
      head = head + 1 === line.length ? 0 : head + 1;
    }
  }
  return out;
}
