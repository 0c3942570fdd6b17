import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { CanvasFontsNotReadyError, ShareFontLoader } from './share-font-loader';
import { shareFont } from './share-fonts';

const load = vi.fn<(file: string) => Promise<void>>();

/** Gives the page fonts, of which some files may be missing or late. */
function withFonts({ areComplete = true } = {}) {
  class Face {
    constructor(
      readonly family: string,
      private readonly source: string,
      readonly descriptors: object,
    ) {}

    /**
     * Gives back the face itself, because the awaited result is what gets added to the page's
     * fonts.
     */
    async load() {
      await load(this.source);
      return this;
    }
  }
  vi.stubGlobal('FontFace', Face);
  // Must be configurable, or the property could not be deleted after the test and would leak into
  // the last one, which needs it absent.
  Object.defineProperty(document, 'fonts', {
    value: { add: vi.fn(), check: () => areComplete },
    configurable: true,
  });
  return TestBed.inject(ShareFontLoader);
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  load.mockReset();
  Reflect.deleteProperty(document, 'fonts');
});

// The first two calls share one pending promise, and the third returns at once because the fonts
// are ready: five loads, not fifteen.
it('loads the five faces once for everybody who waits', async () => {
  load.mockResolvedValue();
  const fonts = withFonts();
  await Promise.all([fonts.ensure(), fonts.ensure()]);
  await fonts.ensure();
  expect(load).toHaveBeenCalledTimes(5);
  expect(load).toHaveBeenCalledWith('url("/fonts/Ravi-ExtraBold.woff2") format("woff2")');
});

// Only the first of the five loads fails, yet both callers get the error. The failure clears the
// pending promise, so the next call loads all five again, which makes ten.
it('fails for all who wait when one face is missing, and starts over when asked again', async () => {
  load.mockResolvedValue().mockRejectedValueOnce(new Error('404'));
  const fonts = withFonts();
  const waiting = await Promise.allSettled([fonts.ensure(), fonts.ensure()]);
  const failed = { status: 'rejected', reason: new CanvasFontsNotReadyError() };
  expect(waiting).toEqual([failed, failed]);
  await fonts.ensure();
  expect(load).toHaveBeenCalledTimes(10);
});

// First one load never ends, so the timer decides. On the second call all loads succeed, but the
// check for the sample letters says no, which ends in the same error.
it('gives up after ten seconds, and on faces without Persian letters', async () => {
  vi.useFakeTimers();
  load.mockReturnValueOnce(new Promise(() => undefined)).mockResolvedValue();
  const fonts = withFonts({ areComplete: false });
  // The expectation is attached before the clock moves, so the rejection already has a handler
  // when it comes.
  const late = expect(fonts.ensure()).rejects.toThrow(CanvasFontsNotReadyError);
  await vi.advanceTimersByTimeAsync(10_000);
  await late;
  await expect(fonts.ensure()).rejects.toThrow(CanvasFontsNotReadyError);
});

it('does without where a page has no fonts of its own', async () => {
  await expect(TestBed.inject(ShareFontLoader).ensure()).resolves.toBeUndefined();
  expect(shareFont(800, 38.88)).toBe('800 38.88px RaviShare, Ravi, Vazirmatn, sans-serif');
});
