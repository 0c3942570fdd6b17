import { BLOCK, encodeFlac } from './flac';
import { Loop, oscillator, RATE } from './loop';
import { randomNumbers } from './random';

interface Track {
  id: string;
  title: string;
  compose(): Loop;
  /** The height of its loudest moment, from 0 to 1, so that all tracks sound alike loud. */
  loudest: number;
  /** How many of the lowest bits are left out: more where the sound itself hides what is missing. */
  quiet: number;
}

/** The first note of each chord is its bass. Notes are counted from the A in the middle of the piano. */
const NIGHT = [
  [-28, -21, -12, -5, -2], // F2 C3 A3 E4 G4
  [-31, -24, -16, -9, -5], // D2 A2 F3 C4 E4
  [-35, -28, -16, -12, -9], // B♭1 F2 F3 A3 C4
  [-33, -26, -17, -12, -7], // C2 G2 E3 A3 D4
];
const DAWN = [
  [-26, -19, -10, -3, 2], // G2 D3 B3 F♯4 B4
  [-29, -22, -14, -10, -7], // E2 B2 G3 B3 D4
  [-33, -26, -17, -10, -7], // C2 G2 E3 B3 D4
  [-31, -24, -14, -10, -5], // D2 A2 G3 B3 E4
];
/** The scale that has no wrong notes: C5 D5 F5 G5 A5 C6 */
const STARS = [3, 5, 8, 10, 12, 15];

const pitchOf = (note: number) => 440 * 2 ** (note / 12);

/** A loop of about so many seconds. */
const loopOf = (seconds: number) => new Loop(Math.round((seconds * RATE) / BLOCK) * BLOCK);

/** Goes from 0 to 1 and back, so many times in the loop. */
function breath({ length }: Loop, times: number, shift = 0) {
  return (time: number) => 0.5 - 0.5 * Math.cos(2 * Math.PI * ((time * times * RATE) / length + shift));
}

export const tracks: Track[] = [
  { id: 'rain', title: 'باران آرام', compose: rain, loudest: 0.32, quiet: 6 },
  { id: 'night', title: 'شب پرستاره', compose: night, loudest: 0.6, quiet: 4 },
  { id: 'sea', title: 'موج دریا', compose: sea, loudest: 0.55, quiet: 6 },
  { id: 'dawn', title: 'نور صبح', compose: dawn, loudest: 0.45, quiet: 4 },
];

export function recordTrack(id: string): Buffer {
  const { compose, loudest, quiet } = tracks.find(track => track.id === id)!;
  return encodeFlac(compose().samples(loudest, quiet), RATE, quiet);
}

function rain(): Loop {
  const seconds = 150;
  const loop = loopOf(seconds);
  const [gust, calm] = [breath(loop, 9), breath(loop, 4, 0.2)];
  loop.rustle(1, 300, 1300, time => 0.5 + 0.16 * gust(time) + 0.12 * calm(time));
  loop.rustle(11, 90, 260, time => 0.5 + 0.35 * calm(time));
  const random = randomNumbers(5);
  for (let drop = 0; drop < 30 * seconds; drop++) {
    const loudness = 0.02 + 0.22 * random() ** 8;
    const sound = { at: random() * seconds, loudness, place: random() * 2 - 1 };
    loop.add(sound, 0.06, oscillator(700 + 2300 * random() ** 2, 0.01, 1));
  }
  return loop;
}

function sea(): Loop {
  const loop = loopOf(150);
  const waves = [
    { seed: 21, times: 13, shift: 0 },
    { seed: 31, times: 10, shift: 0.45 },
  ];
  for (const { seed, times, shift } of waves) {
    const [rise, tide] = [breath(loop, times, shift), breath(loop, times - 7, shift)];
    const swell = (time: number) => rise(time) ** 2.2 * (0.5 + 0.5 * tide(time));
    loop.rustle(seed, 120, 600, time => 0.16 + 0.9 * swell(time));
    loop.rustle(seed + 2, 500, 1500, time => 0.03 + 0.34 * swell(time) ** 1.8);
  }
  return loop;
}

function night(): Loop {
  const [bars, length] = [12, 16];
  const loop = loopOf(bars * length);
  const random = randomNumbers(7);
  for (let bar = 0; bar < bars; bar++) {
    for (const [i, note] of NIGHT[bar % 4]!.entries()) {
      const tone = { pitch: pitchOf(note), loudness: i ? 0.17 : 0.2, place: (i - 2) * 0.25 };
      loop.swell({ ...tone, at: bar * length - 3 }, length + 7);
    }
    for (let beat = 2; beat < length; beat += 2) {
      if (random() < 0.35) continue;
      const pitch = pitchOf(STARS[Math.floor(random() * STARS.length)]!);
      const at = bar * length + beat + random() * 0.06;
      loop.strike({ at, pitch, loudness: 0.14 + 0.08 * random(), place: random() - 0.5 });
    }
  }
  loop.echo(0.045);
  return loop;
}

function dawn(): Loop {
  const [bars, length] = [24, 8];
  const loop = loopOf(bars * length);
  const random = randomNumbers(9);
  for (let bar = 0; bar < bars; bar++) {
    const chord = DAWN[bar % 4]!;
    for (const [i, note] of chord.slice(0, 4).entries()) {
      const tone = { pitch: pitchOf(note), loudness: i ? 0.08 : 0.14 };
      loop.swell({ ...tone, at: bar * length - 2 }, length + 4.5);
    }
    const order = bar % 8 < 4 ? [0, 2, 3, 4, 3, 2, 4, 3] : [0, 3, 2, 4, 2, 3, 4, 2];
    for (const [beat, voice] of order.entries()) {
      if (beat && random() < 0.18) continue;
      const at = bar * length + beat + random() * 0.035;
      const pitch = pitchOf(chord[voice]! + (voice ? 12 : 0));
      loop.strike({ at, pitch, loudness: 0.12 + 0.08 * random(), place: (voice - 2) * 0.2 });
    }
  }
  loop.echo(0.04);
  return loop;
}
