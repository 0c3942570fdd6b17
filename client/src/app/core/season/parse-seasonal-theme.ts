/*
 * Turns a value of unknown shape into a SeasonalTheme, or null if it isn't a plain record. One bad
 * field doesn't spoil the rest: `text` and `size` turn it into a null or a default, and a picture
 * that fails parseAsset is dropped by itself.
 */
import type { SeasonAsset, SeasonAssetFormat, SeasonalTheme, SeasonName } from '#contract/season';
import { seasonAssetFormats } from './season-assets';
import { seasonPalettes } from './season-palettes';

/**
 * One letter or digit and up to 119 more characters, so 120 at most; slashes and spaces don't fit.
 */
const assetKeyPattern = /^[a-z\d][\w.-]{0,119}$/i;

/** Makes sure of what the server or the device says. Pictures that don't fit are left out. */
export function parseSeasonalTheme(value: unknown, origin: string): SeasonalTheme | null {
  if (!isRecord(value)) return null;
  const { theme, kind, name, source, nextChangeAtUtc, assets, version } = value;
  const pictures = isRecord(assets) ? Object.entries(assets) : [];
  // hasOwn looks at the palettes' own names only, so an inherited one such as 'constructor' isn't
  // taken for a theme.
  return {
    theme: typeof theme === 'string' && Object.hasOwn(seasonPalettes, theme) ? (theme as SeasonName) : null,
    kind: text(kind) ?? null,
    name: text(name) ?? null,
    source: text(source) ?? 'auto',
    nextChangeAtUtc: text(nextChangeAtUtc) ?? null,
    assets: Object.fromEntries(
      pictures.flatMap(([key, asset]) => {
        const parsed = assetKeyPattern.test(key) && parseAsset(asset, origin);
        return parsed ? [[key, parsed]] : [];
      }),
    ),
    version: text(version) ?? '',
  };
}

function parseAsset(value: unknown, origin: string): SeasonAsset | null {
  if (!isRecord(value) || typeof value['url'] !== 'string') return null;
  const { format, fileName, contentType, width, height } = value;
  // A relative address is completed with `origin`. canParse goes first because the constructor
  // throws on what it can't read.
  const url = URL.canParse(value['url'], origin) ? new URL(value['url'], origin) : null;
  // Only http and https pass, so a data: or javascript: address drops the picture.
  if (!url || !/^https?:$/.test(url.protocol)) return null;
  if (!seasonAssetFormats.includes(format as SeasonAssetFormat)) return null;
  return {
    url: url.href,
    fileName: text(fileName) ?? '',
    format: format as SeasonAssetFormat,
    contentType: text(contentType) ?? '',
    width: size(width),
    height: size(height),
  };
}

function isRecord(value: unknown): value is Record<string, unknown> {
  // `typeof` gives 'object' for null and arrays too, so both are ruled out by hand.
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);
/**
 * Zero, negative and infinite numbers, NaN and a text such as '64' all give null.
 */
const size = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : null;
