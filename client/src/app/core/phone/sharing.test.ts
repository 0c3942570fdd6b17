/*
 * Runs Sharing in two settings: a browser whose share, canShare and clipboard are swapped for each
 * test, and a scripted iOS phone whose Share plugin is a mock. Object URLs and anchor clicks are
 * stubbed before each test, so the download branch can run without a real download. The errors are
 * chosen by the branch they lead to: AbortError stands for a user who changed his mind,
 * NotAllowedError for a failure.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ScriptedPhone } from './testing/scripted-phone';
import { Sharing } from './sharing';

const image = new Blob(['…'], { type: 'image/jpeg' });
const link = ['عنوان', 'متن', 'https://example.com/i/abc'] as const;
const aborted = new DOMException('Share canceled', 'AbortError');
const refused = new DOMException('Not now', 'NotAllowedError');

/** Gives the browser what it has of these. */
function browser(abilities: Partial<Record<'share' | 'canShare' | 'clipboard', unknown>>) {
  // An ability that isn't named becomes undefined and so hides what an earlier test defined. These
  // properties are not mocks, so restoreAllMocks leaves them alone; `configurable` lets the next
  // call define them anew.
  for (const name of ['share', 'canShare', 'clipboard'] as const) {
    Object.defineProperty(navigator, name, { value: abilities[name], configurable: true });
  }
}

beforeEach(() => {
  URL.createObjectURL = () => 'blob:image';
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => undefined);
});
afterEach(() => vi.restoreAllMocks());

describe('on the web', () => {
  const share = vi.fn<(data: ShareData) => Promise<void>>();
  const sharing = () => TestBed.inject(Sharing);
  // The chain returns the mock, which is itself a function, and Vitest would run a function
  // returned from here as a cleanup; `void` prevents that.
  beforeEach(() => void share.mockReset().mockResolvedValue());

  it('copies the link where the browser cannot share', async () => {
    const writeText = vi.fn(async () => undefined);
    browser({ clipboard: { writeText } });
    expect(await sharing().share(...link)).toBe(true);
    expect(writeText).toHaveBeenCalledWith(link[2]);
    // shareLink has no clipboard to fall back on, so the browser that just gave true gives
    // 'unavailable' here.
    expect(await sharing().shareLink(...link)).toBe('unavailable');
    expect(await sharing().shareFile(image, 'card.jpg', link[0], link[1])).toBe('unsupported');
  });

  it('tells a user who changed his mind from a failure', async () => {
    browser({ share, canShare: () => true });
    expect(await sharing().shareLink(...link)).toBe('shared');
    share.mockRejectedValue(aborted);
    expect(await sharing().shareLink(...link)).toBe('cancelled');
    expect(await sharing().shareFile(image, 'card.jpg', link[0], link[1])).toBe('cancelled');
    share.mockRejectedValue(refused);
    expect(await sharing().shareLink(...link)).toBe('unavailable');
  });

  it('shares an image as a file, or else its link, or else saves it', async () => {
    const shareImage = () => sharing().shareImage(image, 'card.jpg', ...link);
    browser({ share, canShare: () => true });
    expect(await shareImage()).toBe('file');
    const [file] = share.mock.calls[0]![0].files!;
    expect([file!.name, file!.type]).toEqual(['card.jpg', 'image/jpeg']);

    // The file is refused and the link, sent by the second call, goes through.
    share.mockReset().mockRejectedValueOnce(refused).mockResolvedValueOnce();
    expect(await shareImage()).toBe('link');

    share.mockReset().mockRejectedValue(refused);
    expect(await shareImage()).toBe('download');

    // A cancelled file ends the chain: the single call proves that the link was not offered
    // afterwards.
    share.mockReset().mockRejectedValue(aborted);
    expect(await shareImage()).toBe('failed');
    expect(share).toHaveBeenCalledTimes(1);
  });
});

it('uses the share sheet of the phone', async () => {
  const share = vi.fn(async () => ({}));
  const phone = new ScriptedPhone('ios', { Share: { share } });
  TestBed.configureTestingModule({ providers: [phone.provider] });
  const sharing = TestBed.inject(Sharing);
  expect(await sharing.shareLink(...link)).toBe('shared');
  expect(share).toHaveBeenCalledWith({ title: link[0], text: link[1], url: link[2] });
  // The name of this error is plain 'Error', so only its message tells that the user cancelled.
  share.mockRejectedValue(new Error('Share canceled'));
  expect(await sharing.shareLink(...link)).toBe('cancelled');
  expect(await sharing.share(...link)).toBe(false);
});
