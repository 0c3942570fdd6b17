import * as z from 'zod';

export const MagnetAddress = z.object({ id: z.uuid() });

/** An announcement, told like a story: a picture, or a few lines on a colour. */
export interface Magnet {
  id: string;
  title: string;
  kind: 'image' | 'text';
  mediaUrl: string | null;
  thumbnailUrl: string | null;
  /** Simple markup. */
  bodyText: string | null;
  gradientKey: string | null;
  buttonUrl: string | null;
  buttonLabel: string | null;
  isSeen: boolean;
  isFeatured: boolean;
}

export interface ContentEndpoints {
  'GET /content/magnets': { reply: Magnet[] };
  'POST /content/magnets/:id/seen': { body: object; reply: void };
}
