/*
 * Draws one card inside the worker and answers with its blob or with a kind of failure. Font
 * loading, drawing and encoding errors become replies, because the page matches answers by id and
 * would otherwise keep that job waiting.
 */
import { loadShareFonts } from '#app/shared/canvas/share-fonts';
import { drawShareCard, SHARE_CARD_FILE } from '../draw-share-card';
import { shareCardSize } from '../share-card-layout';
import type { ShareCardFailure, ShareCardJob, ShareCardReply } from './share-card-job';

/**
 * Shared by all jobs of this worker, so overlapping ones wait for the same loading.
 */
let fonts: Promise<'ok' | ShareCardFailure> | undefined;

export async function handleShareCardJob(job: ShareCardJob): Promise<ShareCardReply> {
  const { id, variant, data, scale, avatar, logo, icons, site } = job;
  if (typeof OffscreenCanvas === 'undefined') return { id, failure: 'unsupported' };
  const loaded = await (fonts ??= loadWorkerFonts());
  if (loaded !== 'ok') {
    // Only a failed load is forgotten, so the next job tries again; "unsupported" stays, as it
    // won't change.
    if (loaded === 'fonts') fonts = undefined;
    return { id, failure: loaded };
  }
  try {
    const { width, height } = shareCardSize(variant, scale);
    const canvas = new OffscreenCanvas(width, height);
    const context = canvas.getContext('2d', { willReadFrequently: true }); // drawn as on the page
    if (!context) return { id, failure: 'unsupported' };
    const steps = drawShareCard(context, variant, data, { avatar, logo, icons: new Map(icons), site }, scale);
    // Runs all steps without a pause, since no page is held up here.
    while (!steps.next().done);
    // The await keeps a failed encoding inside this try.
    return { id, blob: await canvas.convertToBlob(SHARE_CARD_FILE) };
  } catch {
    return { id, failure: 'draw' };
  }
}

async function loadWorkerFonts(): Promise<'ok' | ShareCardFailure> {
  const { fonts } = self as { fonts?: FontFaceSet };
  if (!fonts || typeof FontFace === 'undefined') return 'unsupported';
  return loadShareFonts(fonts).then(
    () => 'ok',
    () => 'fonts',
  );
}
