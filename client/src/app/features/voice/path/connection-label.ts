/*
 * Turns the state of a call's path and its measured quality into the Persian words and the tone
 * shown for the connection. The state is looked up first. A state with no entry there, such as
 * global_active or degraded, falls through to the table by quality, which has an entry for each
 * class.
 */
import type { QualityClass } from './quality';

export type PathState =
  | 'negotiating'
  | 'global_active'
  | 'domestic_active'
  | 'degraded'
  | 'dual_path'
  | 'migrating'
  | 'recovering'
  | 'offline'
  | 'ended'
  | 'failed'
  | 'resilient';

export interface ConnectionLabel {
  label: string;
  tone: 'ok' | 'working' | 'warn';
}

const good: ConnectionLabel = { label: 'عالی — متصل', tone: 'ok' };
const improving: ConnectionLabel = { label: 'در حال بهینه‌سازی اتصال', tone: 'working' };
const resilient: ConnectionLabel = { label: 'حالت مقاوم', tone: 'warn' };
const lost: ConnectionLabel = { label: 'در حال اتصال مجدد', tone: 'warn' };

const byQuality: Record<QualityClass, ConnectionLabel> = {
  excellent: good,
  good,
  degraded: improving,
  critical: resilient,
  resilient,
};

/** In the other states the quality decides. */
const byState: Partial<Record<PathState, ConnectionLabel>> = {
  negotiating: { label: 'در حال اتصال مجدد', tone: 'working' },
  migrating: improving,
  dual_path: improving,
  domestic_active: { label: 'اتصال داخلی', tone: 'ok' },
  recovering: { label: 'در حال بازیابی صدا', tone: 'warn' },
  offline: lost,
  failed: lost,
  ended: { label: 'گفتگو پایان یافت', tone: 'warn' },
  resilient,
};

/**
 * A state of 'degraded' with quality 'good' gives the ok label, while 'recovering' warns even at
 * 'excellent'.
 */
export const connectionLabel = (state: PathState, quality: QualityClass): ConnectionLabel =>
  byState[state] ?? byQuality[quality];
