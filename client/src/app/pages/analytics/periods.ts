/** How far back the trend and the subjects look. */
export const periods = [
  { key: 'month1', label: '۱ ماه', weeks: 5, days: 30 },
  { key: 'month3', label: '۳ ماه', weeks: 13, days: 90 },
  { key: 'month6', label: '۶ ماه', weeks: 26, days: 180 },
  { key: 'year', label: 'امسال', weeks: 52, days: 365 },
] as const;

export type Period = (typeof periods)[number];
export const DEFAULT_PERIOD: Period = periods[1];
