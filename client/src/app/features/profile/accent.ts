const DEFAULT_ACCENT = '#2563EB';
const DARK_INK = '#0F172A';
const WHITE = '#FFFFFF';

/** The colour that a user has chosen for the profile, kept from being too pale or too dark to be seen. */
export function normaliseAccent(color: string | null | undefined, fallback = DEFAULT_ACCENT): string {
  const channels = channelsOf(color);
  if (!channels) return fallback;
  const luminance = luminanceOf(channels);
  const corrected = channels.map(channel => {
    if (luminance > 0.6) return channel * 0.65;
    return luminance < 0.02 ? channel * 0.7 + 76.5 : channel;
  });
  return `#${corrected.map(toHex).join('')}`;
}

/** The colour of words and icons that stand on an accent. */
export function inkForAccent(accent: string): string {
  return luminanceOf(channelsOf(accent) ?? channelsOf(DEFAULT_ACCENT)!) > 0.18 ? DARK_INK : WHITE;
}

/** Red, green and blue, from 0 to 255. */
function channelsOf(color: string | null | undefined): number[] | null {
  if (!/^#[\da-f]{6}$/i.test(color ?? '')) return null;
  return [1, 3, 5].map(start => parseInt(color!.slice(start, start + 2), 16));
}

/** From 0 for black to 1 for white, as WCAG 2 reckons it. */
function luminanceOf(channels: number[]): number {
  const [red = 0, green = 0, blue = 0] = channels.map(channel => {
    const share = channel / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

const toHex = (channel: number) => Math.round(channel).toString(16).padStart(2, '0').toUpperCase();
