/*
 * Works out the geometry of a radar chart: one axis for each bucket, four rings, and one polygon
 * each for timed and manual study. `axes` is the base that the peak, shapes, busiest time and
 * summary are derived from. Places come from `pointAt`, and `polygon` joins them to the points of
 * an SVG shape.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { RhythmBucket } from '#contract/analytics';
import { formatMinutesText } from '#app/shared/persian/durations';

const CENTRE = 110;
const RADIUS = 74;
const LABEL_RADIUS = 90;

/**
 * Keeps four named axes in the web while there is no data.
 */
const noStudy: RhythmBucket[] = ['صبح', 'ظهر', 'عصر', 'شب'].map(bucket => ({
  bucket,
  systemMinutes: 0,
  manualMinutes: 0,
}));

/** At which times of the day a student studies, as a web with one axis for each. */
@Component({
  selector: 'app-activity-radar',
  templateUrl: './activity-radar.html',
  styleUrl: './activity-radar.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class ActivityRadar {
  readonly data = input<readonly RhythmBucket[]>([]);
  readonly loading = input(false);
  protected readonly minutesText = formatMinutesText;

  protected readonly axes = computed(() => {
    const buckets = this.data().length ? this.data() : noStudy;
    const most = Math.max(...buckets.map(totalOf));
    return buckets.map((bucket, index) => {
      const [x, y] = this.pointAt(index, buckets.length, LABEL_RADIUS);
      // Labels within 18 units (0.2 × 90) of the middle are centred, the others grow away from the
      // web. The margin also takes in rounding, as the cosine for the top axis is not exactly 0.
      const aside = x - CENTRE;
      return {
        label: bucket.bucket,
        x,
        y,
        anchor: Math.abs(aside) < 0.2 * LABEL_RADIUS ? 'middle' : aside > 0 ? 'start' : 'end',
        end: this.pointAt(index, buckets.length, RADIUS),
        system: Math.max(0, bucket.systemMinutes),
        manual: Math.max(0, bucket.manualMinutes),
        total: totalOf(bucket),
        share: most ? Math.round((totalOf(bucket) / most) * 100) / 100 : 0,
      };
    });
  });
  /**
   * The greatest single value, not the greatest total, so both shapes share one scale. With 60
   * timed and 30 manual minutes at most, the manual shape reaches half of the radius.
   */
  private readonly peak = computed(() =>
    Math.max(...this.axes().map(({ system, manual }) => Math.max(system, manual))),
  );
  protected readonly isEmpty = computed(() => this.peak() <= 0);
  protected readonly rings = computed(() =>
    [0.25, 0.5, 0.75, 1].map(share => this.polygon(this.axes().map(() => share))),
  );
  /**
   * To be read only while `isEmpty` is false, since a peak of 0 makes the shares NaN.
   */
  protected readonly shapes = computed(() =>
    (['system', 'manual'] as const).map(kind => ({
      kind,
      points: this.polygon(this.axes().map(axis => axis[kind] / this.peak())),
    })),
  );
  /**
   * The first one wins where totals are equal.
   */
  protected readonly busiest = computed(() => {
    const most = Math.max(...this.axes().map(({ total }) => total));
    return this.axes().find(({ total }) => total === most);
  });
  protected readonly summary = computed(() =>
    this.axes()
      .map(({ label, system, manual }) => {
        return `${label}: سیستمی ${formatMinutesText(system)}، دستی ${formatMinutesText(manual)}`;
      })
      .join('؛ '),
  );

  /** The first axis points up, the others follow counter-clockwise. */
  private pointAt(index: number, count: number, radius: number): [number, number] {
    // SVG's y grows downwards, so -π/2 points up and a falling angle turns to the left: of four
    // axes the second has x = 110 - 74 = 36 on the outer ring.
    const angle = -Math.PI / 2 - (2 * Math.PI * index) / count;
    return [CENTRE + Math.cos(angle) * radius, CENTRE + Math.sin(angle) * radius];
  }

  private polygon(shares: number[]): string {
    return shares
      .map((share, index) => this.pointAt(index, shares.length, share * RADIUS))
      .map(([x, y]) => `${x.toFixed(1)},${y.toFixed(1)}`)
      .join(' ');
  }
}

const totalOf = ({ systemMinutes, manualMinutes }: RhythmBucket) => systemMinutes + manualMinutes;
