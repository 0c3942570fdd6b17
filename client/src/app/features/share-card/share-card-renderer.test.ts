/*
 * Runs the real renderer and the real page end of the worker against a fake worker that replies
 * within postMessage. Page fonts always fail with a known message, so that error shows that
 * drawing fell back to the page. Together the cases cover sharing and eviction in the cache, a
 * retry after a font failure, and the lasting switch away from the worker.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CanvasFontsNotReadyError, ShareFontLoader } from '#app/shared/canvas/share-font-loader';
import { SHARE_CARD_WORKER_FACTORY } from './share-card-drawing-worker';
import type { ShareCardData } from './share-card-layout';
import { ShareCardRenderer } from './share-card-renderer';
import type { ShareCardFailure, ShareCardJob, ShareCardReply } from './workers/share-card-job';

const assets = { avatar: null, logo: null, icons: new Map(), site: 'example.com' };
const card = (todayMinutes: number) => ({ todayMinutes }) as ShareCardData;

/** A worker that answers at once, with a picture or with this. */
class FakeWorker {
  failure: ShareCardFailure | null = null;
  readonly jobs: ShareCardJob[] = [];
  onmessage?: (event: { data: ShareCardReply }) => void;
  terminate = vi.fn();

  postMessage(job: ShareCardJob) {
    this.jobs.push(job);
    const { id } = job;
    // An id without a waiting job must be ignored, or this failure would disturb the real reply
    // that follows.
    this.onmessage?.({ data: { id: id + 100, failure: 'draw' } }); // nobody waits for this one
    this.onmessage?.({
      data: this.failure ? { id, failure: this.failure } : { id, blob: new Blob(['jpg']) },
    });
  }
}

let worker: FakeWorker;
let renderer: ShareCardRenderer;
const pageFonts = { ensure: vi.fn() };
const revoked = vi.fn();

beforeEach(() => {
  worker = new FakeWorker();
  let count = 0;
  // Numbered addresses let the tests tell which picture was revoked.
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => `blob:${++count}`);
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation(revoked.mockReset());
  pageFonts.ensure.mockReset().mockRejectedValue(new Error('on the page'));
  TestBed.configureTestingModule({
    providers: [
      { provide: SHARE_CARD_WORKER_FACTORY, useValue: () => worker },
      { provide: ShareFontLoader, useValue: pageFonts },
    ],
  });
  renderer = TestBed.inject(ShareCardRenderer);
});

it('draws a card once for all who ask, and keeps the last eight', async () => {
  // Both calls start before either is done, so the second gets the image that the first is still
  // making.
  const [first, same] = await Promise.all([1, 1].map(n => renderer.render('story', card(n), assets)));
  expect(same).toBe(first);
  // Seven new cards and a repeat of 1, which comes from the cache: 8 jobs in all.
  for (const n of [2, 3, 4, 5, 6, 7, 8, 1]) await renderer.render('story', card(n), assets);
  expect(worker.jobs).toHaveLength(8);
  // The cache still holds this picture, so its URL must survive the call.
  renderer.revoke([first!]);
  expect(revoked).not.toHaveBeenCalled();

  // The ninth card pushes out card 1, although it was asked for last: age counts from when a
  // picture was stored, and a hit doesn't renew it.
  await renderer.render('story', card(9), assets);
  expect(revoked.mock.calls).toEqual([[first!.url]]);
  expect(renderer.peek('story', card(1))).toBeNull();
  expect(renderer.peek('story', card(2))).not.toBeNull();
});

it('tries the worker again after its fonts failed', async () => {
  worker.failure = 'fonts';
  // A font failure is passed on to the caller and leaves the worker running, so the same card can
  // be asked for again.
  await expect(renderer.render('story', card(1), assets)).rejects.toThrow(CanvasFontsNotReadyError);
  worker.failure = null;
  await expect(renderer.render('story', card(1), assets)).resolves.toMatchObject({
    width: 1080,
    height: 1920,
  });
  expect(pageFonts.ensure).not.toHaveBeenCalled();
});

it('draws on the page for good once the worker has failed', async () => {
  worker.failure = 'draw';
  await expect(renderer.render('story', card(1), assets)).rejects.toThrow('on the page');
  expect(renderer.offMainThread).toBe(false);
  expect(worker.terminate).toHaveBeenCalled();
  // Another variant has another key, so this is a fresh attempt. It goes straight to the page, and
  // the worker's job count stays at 1.
  await expect(renderer.render('square', card(1), assets)).rejects.toThrow('on the page');
  expect(worker.jobs).toHaveLength(1);
});
