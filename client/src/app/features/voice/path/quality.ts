import { clamp } from '#contract/rules/clamp';

/** Of the way that the sound takes, as measured now and then. */
export interface PathSample {
  rttMs: number;
  lossPermille: number;
  jitterMs: number;
  bitrateBps: number;
}

/** From worst to best. */
export type QualityClass = 'resilient' | 'critical' | 'degraded' | 'good' | 'excellent';

const SMOOTHING = 0.3;
const WARM = 3; // samples

export class MovingAverage {
  value = 0;
  private count = 0;

  get isWarm(): boolean {
    return this.count >= WARM;
  }

  push(sample: number): number {
    this.value = this.count ? this.value + SMOOTHING * (sample - this.value) : sample;
    this.count++;
    return this.value;
  }

  reset() {
    this.value = 0;
    this.count = 0;
  }
}

/** From 0, worst, to 1000. Lost packets count for more than late ones. */
export function qualityScore({ lossPermille, rttMs, jitterMs }: PathSample): number {
  const share = (value: number, worst: number) => Math.min(value, worst) / worst;
  const badness = 0.6 * share(lossPermille, 100) + 0.2 * share(rttMs, 400) + 0.2 * share(jitterMs, 120);
  return Math.round(1000 * (1 - clamp(badness, 0, 1)));
}

/** A class is entered at or below the first score, and left for a better one at or above the second. */
const thresholds: [QualityClass, enter: number, leave: number][] = [
  ['resilient', 180, 300],
  ['critical', 380, 500],
  ['degraded', 580, 700],
  ['good', 800, 880],
  ['excellent', Infinity, Infinity],
];
const MIN_SAMPLES = 3; // between two changes, if the second is for the better

/** Names the quality without wavering: it falls at once and rises slowly. */
export class QualityClassifier {
  private rank = thresholds.length - 1;
  private samples = 0;

  get current(): QualityClass {
    return thresholds[this.rank]![0];
  }

  push(score: number): QualityClass {
    const candidate = thresholds.findIndex(([, enter]) => score <= enter);
    const isBetter = candidate > this.rank;
    const mayLeave = score >= thresholds[this.rank]![2];
    this.samples++;
    const next = isBetter && !mayLeave ? this.rank : candidate;
    if (next < this.rank || (next > this.rank && this.samples >= MIN_SAMPLES)) {
      this.rank = next;
      this.samples = 0;
    }
    return this.current;
  }

  reset() {
    this.rank = thresholds.length - 1;
    this.samples = 0;
  }
}
