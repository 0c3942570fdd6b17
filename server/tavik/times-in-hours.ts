import { toPersianDigits } from '#contract/rules/digits';
import { splitMinutes } from '#contract/rules/minutes-text';
import type { TavikChart, TavikMetric, TavikReport, TavikSnapshot } from '#contract/tavik';
import { MINUTES } from './report-figures';

const isLong = ({ value, unit }: TavikMetric) => unit === MINUTES && value >= 60;

const changed = <Held extends TavikReport>(
  report: Held,
  change: (metric: TavikMetric) => TavikMetric,
): Held => ({
  ...report,
  metrics: report.metrics.map(change),
});

/** In minutes. The charts show whole numbers, so less would lose too much in hours. */
const LONG_IN_CHARTS = 600;

function chartInHours(chart: TavikChart): TavikChart {
  const values = chart.series.map(({ value }) => value);
  const largest =
    chart.type === 'donut' ? values.reduce((sum, value) => sum + value, 0) : Math.max(...values);
  if (!chart.caption?.startsWith(MINUTES) || largest < LONG_IN_CHARTS) return chart;
  return {
    ...chart,
    caption: chart.caption.replace(/^\S+/, 'ساعت'),
    series: chart.series.map(({ label, value }) => ({ label, value: value / 60 })),
  };
}

/** A report as it is shown: what lasted an hour or more is told in hours, such as 2 «ساعت و ۵ دقیقه». */
export const inHours = (report: TavikReport): TavikReport => ({
  ...changed(report, metric => {
    if (!isLong(metric)) return metric;
    const { hours, rest } = splitMinutes(Math.round(metric.value));
    return { ...metric, value: hours, unit: rest ? `ساعت و ${toPersianDigits(rest)} ${MINUTES}` : 'ساعت' };
  }),
  charts: report.charts.map(chartInHours),
});

/** Reports side by side: each measure has one unit in all of them. */
export function inSameUnits(snapshots: readonly TavikSnapshot[]): TavikSnapshot[] {
  const long = new Set(
    snapshots.flatMap(({ report }) => report.metrics.filter(isLong).map(({ key }) => key)),
  );
  const told = (metric: TavikMetric) =>
    long.has(metric.key) && metric.unit === MINUTES
      ? { ...metric, value: Math.round((100 * metric.value) / 60) / 100, unit: 'ساعت' }
      : metric;
  return snapshots.map(snapshot => ({ ...snapshot, report: changed(snapshot.report, told) }));
}
