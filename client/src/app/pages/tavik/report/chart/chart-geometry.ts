import type { TavikChartPoint } from '#contract/tavik';

export const WIDTH = 300;
export const HEIGHT = 120;
export const RADIUS = 46;
const COLORS = 6;

/** What a chart is drawn from, in a box of 300 by 120, and of 120 by 120 for the ring. */
export function chartGeometry(series: readonly TavikChartPoint[]) {
  const total = series.reduce((sum, { value }) => sum + value, 0);
  const peak = Math.max(1, ...series.map(({ value }) => value));
  const points = series.map(({ label, value }, i) => ({
    label,
    value,
    share: Math.round((value / peak) * 100) / 100,
    x: (i / Math.max(1, series.length - 1)) * WIDTH,
    y: HEIGHT - (value / peak) * (HEIGHT - 4) - 2,
  }));
  const place = ({ x, y }: (typeof points)[number]) => `${x.toFixed(1)} ${y.toFixed(1)}`;
  const linePath = points.map((point, i) => `${i ? 'L' : 'M'}${place(point)}`).join(' ');
  return {
    hasData: series.some(({ value }) => value > 0),
    total,
    points,
    linePath,
    areaPath: points.length ? `${linePath} L${WIDTH} ${HEIGHT} L0 ${HEIGHT} Z` : '',
    /** Strokes without a length, which round ends turn into dots that keep their shape in a stretched drawing. */
    dotsPath: points.map(point => `M${place(point)}h0`).join(''),
    arcs: arcsOf(series, total || 1),
  };
}

function arcsOf(series: readonly TavikChartPoint[], total: number) {
  const around = 2 * Math.PI * RADIUS;
  let start = 0;
  return series.map(({ label, value }, i) => {
    const length = (value / total) * around;
    const arc = {
      label,
      percent: Math.round((value / total) * 100),
      color: `var(--color-room-${(i % COLORS) + 1})`,
      dash: `${length.toFixed(2)} ${(around - length).toFixed(2)}`,
      offset: (-start).toFixed(2),
    };
    start += length;
    return arc;
  });
}
