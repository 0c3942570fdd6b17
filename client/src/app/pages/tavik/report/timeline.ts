/*
 * Turns saved reports into data for a trend view and draws that data as SVG paths.
 * buildSnapshotTimeline sorts the reports by time and lines up every measure with the same
 * periods, so index i in a metric's values belongs to period i. plotPath takes such a row of
 * values and returns points together with path strings for a line and a filled area. Null stands
 * for a missing value all the way through, and only the text helpers at the end turn it into a
 * dash.
 */
import type { TavikSnapshot } from '#contract/tavik';
import { toPersianDigits } from '#contract/rules/digits';
import { formatJalaliDate } from '#app/shared/persian/dates';

export interface TimelineMetric {
  key: string;
  label: string;
  unit: string;
  /** One for each period, null where its report lacks the measure. */
  values: (number | null)[];
  first: number | null;
  last: number | null;
  /** From the first value to the last, in whole percent. */
  change: number | null;
}

export interface SnapshotTimeline {
  periods: { id: string; label: string; headline: string; days: number }[];
  metrics: TimelineMetric[];
}

/** Saved reports as periods on a line, the oldest first, with the course of each measure. */
export function buildSnapshotTimeline(snapshots: readonly TavikSnapshot[]): SnapshotTimeline {
  // Sorted as a copy, since the caller's array is readonly. The order decides which value counts
  // as first and which as last.
  const sorted = [...snapshots].sort(
    (one, other) => Date.parse(one.generatedAtUtc) - Date.parse(other.generatedAtUtc),
  );
  // Measures keep the order in which they first appear, and the oldest report that has a key gives
  // its label and unit.
  const measures = new Map<string, { label: string; unit: string }>();
  for (const { key, label, unit } of sorted.flatMap(({ report }) => report.metrics)) {
    if (!measures.has(key)) measures.set(key, { label, unit });
  }
  return {
    periods: sorted.map(({ id, days, generatedAtUtc, report }) => {
      return {
        id,
        days,
        headline: report.headline,
        label: toPersianDigits(formatJalaliDate(generatedAtUtc)),
      };
    }),
    metrics: [...measures].map(([key, measure]) => {
      // One value for each period, so a measure that was added later starts with nulls and stays
      // in step with the periods.
      const values = sorted.map(
        ({ report }) => report.metrics.find(metric => metric.key === key)?.value ?? null,
      );
      const known = values.filter(value => value !== null);
      // The ends are those of the known values: for null, 40, null, 50 they are 40 and 50. With no
      // known value both are null.
      const [first = null, last = null] = [known[0], known.at(-1)];
      // A single value or a start at 0 gives null, as there is nothing to divide by. 40 to 50
      // gives 25. Dividing by the absolute start keeps a rise positive below zero: −20 to −10
      // gives 50.
      const change = known.length > 1 && first ? Math.round(((last! - first) / Math.abs(first)) * 100) : null;
      return { key, ...measure, values, first, last, change };
    }),
  };
}

interface PlotPoint {
  x: number;
  y: number | null;
  value: number | null;
}

export interface Plot {
  points: PlotPoint[];
  line: string;
  area: string;
}

/** A line through the values, the first one at the right, with gaps where there is none. Zero is always in sight. */
export function plotPath(
  values: readonly (number | null)[],
  width: number,
  height: number,
  pad = 10,
  rtl = true,
): Plot {
  const known = values.filter(value => value !== null);
  // The 0 among the arguments keeps zero in range and saves an empty list from yielding
  // infinities.
  const [top, bottom] = [Math.max(0, ...known), Math.min(0, ...known)];
  // When all values are 0 or missing the span would be 0, and 1 avoids dividing by it.
  const span = top - bottom || 1;
  const step = values.length > 1 ? (width - 2 * pad) / (values.length - 1) : 0;
  const xOf = (i: number) => {
    if (values.length === 1) return width / 2;
    return rtl ? width - pad - i * step : pad + i * step;
  };
  const points = values.map((value, i): PlotPoint => {
    // SVG counts y downwards, so the height is subtracted. With height 60 and pad 10, the values 2
    // and 4 land at 30 and 10.
    const y = value === null ? null : height - pad - ((value - bottom) / span) * (height - 2 * pad);
    return { x: xOf(i), y, value };
  });

  const place = ({ x, y }: PlotPoint) => `${x.toFixed(1)} ${y!.toFixed(1)}`;
  const line = points.flatMap((point, i) => {
    if (point.y === null) return [];
    // A point after a gap, or the very first, starts a new stroke with M; the others are joined by
    // L.
    return [`${(points[i - 1]?.y ?? null) === null ? 'M' : 'L'}${place(point)}`];
  });
  const valued = points.filter(({ y }) => y !== null);
  const base = height - pad;
  // Needs two known points to enclose anything. Unlike the line, it runs straight across gaps.
  const area =
    valued.length > 1
      ? `M${valued[0]!.x.toFixed(1)} ${base} ${valued.map(point => `L${place(point)}`).join(' ')} L${valued.at(-1)!.x.toFixed(1)} ${base} Z`
      : '';
  return { points, line: line.join(' '), area };
}

/** Whole from 10 up, with one decimal below. */
export function formatMetricNumber(value: number): string {
  const rounded = Math.abs(value) >= 10 ? Math.round(value) : Math.round(value * 10) / 10;
  return toPersianDigits(rounded);
}

/** A missing value as a dash. */
export const metricText = (value: number | null) => (value === null ? '—' : formatMetricNumber(value));

/** With its sign: +٪۱۲ */
export function changeText(change: number | null): string {
  if (change === null) return '—';
  const sign = change > 0 ? '+' : change < 0 ? '−' : '';
  // The sign is already written, so the number goes in without its own.
  return `${sign}٪${formatMetricNumber(Math.abs(change))}`;
}

export const arrowOf = (change: number) => (change > 0 ? '▲' : change < 0 ? '▼' : '—');
