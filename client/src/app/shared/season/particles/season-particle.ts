/*
 * Describes a particle and makes new ones. The season, and in summer also chance and darkness,
 * decide the kind; chance then decides whether it is far or near, and the ranges for that kind and
 * depth give its size and motion. Raindrops are made apart from this, with fixed ranges of their
 * own. All chance comes from the random source in the surroundings, so a fixed source gives fixed
 * particles.
 */
import type { SeasonName } from '#contract/season';

export type ParticleKind = 'snow' | 'leaf' | 'petal' | 'bubble' | 'glint' | 'firefly' | 'drop';

/** Lengths in CSS px, times in seconds, angles in radians. */
export interface SeasonParticle {
  kind: ParticleKind;
  x: number;
  y: number;
  vx: number;
  vy: number;
  /** Its radius, or half its length. */
  size: number;
  /**
   * Changes by spin each second; the drawings for glints, fireflies, bubbles and drops don't use
   * it.
   */
  rot: number;
  spin: number;
  /** Of the swing sideways, and for light also of its pulse. */
  phase: number;
  freq: number;
  /** How far it swings. */
  sway: number;
  alpha: number;
  color: string;
  /** 0 is far, 1 is near. */
  depth: 0 | 1;
}

export interface Surroundings {
  season: SeasonName;
  width: number;
  height: number;
  colors: readonly string[];
  dark: boolean;
  /** Uniform numbers from 0 up to 1. */
  rng: () => number;
}

type Range = readonly [number, number];
type Trait = 'size' | 'vx' | 'vy' | 'sway' | 'spin' | 'freq';
/**
 * A trait that is left out takes its usual range; only alpha must be given, and it is a single
 * number.
 */
type Traits = Partial<Record<Trait, Range>> & { alpha: number };

/** What far and near ones are like. */
const traits: Record<Exclude<ParticleKind, 'drop'>, readonly [far: Traits, near: Traits]> = {
  snow: [
    { size: [1.1, 2.1], vy: [9, 15], sway: [4, 8], alpha: 0.55 },
    { size: [2.4, 4.2], vy: [20, 32], sway: [8, 14], alpha: 0.92 },
  ],
  leaf: [
    { size: [5, 7], vy: [12, 18], vx: [-4, 4], sway: [8, 16], spin: [-1.4, 1.4], alpha: 0.7 },
    { size: [7, 10], vy: [20, 30], vx: [-4, 4], sway: [8, 16], spin: [-1.4, 1.4], alpha: 0.95 },
  ],
  petal: [
    { size: [3, 4.5], vy: [9, 14], sway: [6, 12], spin: [-1, 1], alpha: 0.7 },
    { size: [4.5, 6.5], vy: [14, 22], sway: [6, 12], spin: [-1, 1], alpha: 0.95 },
  ],
  bubble: [
    { size: [1.6, 3], vy: [-8, -13], sway: [3, 7], alpha: 0.7 },
    { size: [3, 5], vy: [-14, -24], sway: [3, 7], alpha: 0.7 },
  ],
  glint: [
    { size: [1.2, 2], sway: [0, 0], freq: [1.2, 2.4], alpha: 1 },
    { size: [2, 3.6], sway: [0, 0], freq: [1.2, 2.4], alpha: 1 },
  ],
  firefly: [
    { size: [1.4, 2.2], vx: [-5, 5], vy: [-5, 5], sway: [4, 9], freq: [0.7, 1.4], alpha: 1 },
    { size: [2.2, 3.2], vx: [-5, 5], vy: [-5, 5], sway: [4, 9], freq: [0.7, 1.4], alpha: 1 },
  ],
};
/**
 * Without a range of its own a kind doesn't drift, fall or turn, but it does swing by 6 px. Glints
 * set their sway to 0 to stay in place.
 */
const usual: Record<Trait, Range> = {
  size: [3, 3],
  vx: [0, 0],
  vy: [0, 0],
  sway: [6, 6],
  spin: [0, 0],
  freq: [0.5, 1.1],
};

/** One that comes in from the edge, or is there already, at any height. */
export function makeParticle(around: Surroundings, anywhere: boolean): SeasonParticle {
  const { width, height, colors, rng } = around;
  const kind = kindFor(around);
  // Also the index into the pair of traits, so far ones must stand first. A little more than half
  // are far.
  const depth = rng() < 0.55 ? 0 : 1;
  // The kind's own ranges come last, so they win over the usual ones.
  const its = { ...usual, ...traits[kind][depth] };
  // Works for ranges that run downwards too: [-8, -13] with 0.5 gives -10.5, which rises.
  const one = ([from, to]: Range) => from + (to - from) * rng();
  return {
    kind,
    depth,
    x: rng() * width,
    y: anywhere ? rng() * height : kind === 'bubble' ? height + 6 : -8,
    rot: rng() * 2 * Math.PI,
    phase: rng() * 2 * Math.PI,
    color: colors[Math.floor(rng() * colors.length) % colors.length]!,
    alpha: its.alpha,
    size: one(its.size),
    vx: one(its.vx),
    vy: one(its.vy),
    sway: one(its.sway),
    spin: one(its.spin),
    freq: one(its.freq),
  };
}

function kindFor({ season, dark, rng }: Surroundings): Exclude<ParticleKind, 'drop'> {
  if (season === 'winter') return 'snow';
  if (season === 'autumn') return 'leaf';
  if (season === 'spring') return 'petal';
  // Only summer gets this far. Exactly 0.5 is no longer a glint.
  if (rng() < 0.5) return 'glint';
  return dark ? 'firefly' : 'bubble';
}

export function makeDrop({ width, rng }: Surroundings): SeasonParticle {
  return {
    kind: 'drop',
    depth: 0,
    x: rng() * (width + 30),
    y: -10,
    vx: -34,
    vy: 230 + 70 * rng(),
    size: 7 + 4 * rng(),
    alpha: 0.18 + 0.14 * rng(),
    color: '#dff1ff',
    rot: 0,
    spin: 0,
    phase: 0,
    freq: 0,
    sway: 0,
  };
}
