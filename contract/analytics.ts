/** The study of one day. */
export interface HeatmapEntry {
  /** Begins with yyyy-mm-dd. */
  date: string;
  minutes: number;
  systemMinutes?: number;
  manualMinutes?: number;
}
