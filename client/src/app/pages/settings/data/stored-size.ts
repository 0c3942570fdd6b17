import { toPersianDigits } from '#contract/rules/digits';

const KB = 1024;
const MB = KB * KB;

export interface StoredSize {
  bytes: number;
  keys: number;
}

/** What the app keeps on this device: two bytes for each UTF-16 unit of keys and values. */
export function measureStorage(storage: () => Storage): StoredSize {
  try {
    const entries = Object.entries(storage()) as [string, string][];
    const units = entries.reduce((sum, [key, value]) => sum + key.length + value.length, 0);
    return { bytes: units * 2, keys: entries.length };
  } catch {
    return { bytes: 0, keys: 0 };
  }
}

export function storageLabel(bytes: number): string {
  if (bytes < KB) return toPersianDigits(`${bytes} بایت`);
  if (bytes < MB) return toPersianDigits(`${rounded(bytes / KB, 1)} کیلوبایت`);
  return toPersianDigits(`${rounded(bytes / MB, 2)} مگابایت`);
}

/** Halves go up. */
function rounded(value: number, digits: number): string {
  const scale = 10 ** digits;
  return (Math.round(value * scale) / scale).toFixed(digits);
}
