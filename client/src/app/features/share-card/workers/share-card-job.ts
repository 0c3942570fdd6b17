import type { ShareCardData, ShareCardVariant } from '../share-card-layout';

/** From the page to the worker. */
export interface ShareCardJob {
  id: number;
  variant: ShareCardVariant;
  data: ShareCardData;
  scale: number;
  avatar: ImageBitmap | null;
  logo: ImageBitmap | null;
  icons: [name: string, icon: ImageBitmap][];
  site: string;
}

/** `unsupported`: the browser's workers can't draw. `fonts`: they did not load, which may be better next time. */
export type ShareCardFailure = 'unsupported' | 'fonts' | 'draw';

export type ShareCardReply = { id: number } & ({ blob: Blob } | { failure: ShareCardFailure });
