export type SeasonName = 'spring' | 'summer' | 'autumn' | 'winter';

export type SeasonAssetFormat = 'png' | 'jpeg' | 'gif' | 'webp' | 'svg' | 'lottie';

/** A picture for one of the places that dress up; see the client's slot keys. */
export interface SeasonAsset {
  /** The server may leave its own address out. */
  url: string;
  fileName: string;
  format: SeasonAssetFormat;
  contentType: string;
  /** In pixels, as drawn. */
  width: number | null;
  height: number | null;
}

/** What the app wears, and until when. */
export interface SeasonalTheme {
  /** Null for no season at all. */
  theme: SeasonName | null;
  kind: string | null;
  name: string | null;
  /** `auto` by the calendar, `manual` when somebody has chosen it. */
  source: string;
  nextChangeAtUtc: string | null;
  assets: Record<string, SeasonAsset>;
  version: string;
}
