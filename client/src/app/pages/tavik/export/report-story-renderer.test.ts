/*
 * Runs the real renderer on a fake canvas that records each text with its place and width, and
 * checks the layout by these numbers. draw sets up the fakes, fills in the content that a test
 * leaves out, and returns the record.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { ShareFontLoader } from '#app/shared/canvas/share-font-loader';
import { ReportStoryRenderer } from './report-story-renderer';

// The spies sit on shared prototypes and would otherwise stay in place for the next test.
afterEach(() => vi.restoreAllMocks());

/** The texts that are drawn, with the place of each. Every letter is as wide as it is high. */
async function draw(content: Partial<Parameters<ReportStoryRenderer['generate']>[0]>) {
  const drawn: [string, number, number, number][] = [];
  const gradient = { addColorStop: () => undefined };
  const context = {
    canvas: document.createElement('canvas'),
    font: '',
    // Takes the size from the font that the renderer has set last: 3 letters at 62px are 186 wide.
    measureText: (text: string) => ({ width: text.length * Number(/([\d.]+)px/.exec(context.font)?.[1]) }),
    fillText: (text: string, x: number, y: number) =>
      void drawn.push([text, x, y, context.measureText(text).width]),
    createLinearGradient: () => gradient,
    createRadialGradient: () => gradient,
  };
  // Names that the context lacks answer with a function that does nothing, so new drawing calls
  // need no fake. Assignments go through to the context, which is how measureText sees the current
  // font.
  const surface = new Proxy(context, {
    get: (target, name) => (name in target ? (Reflect.get(target, name) as unknown) : () => undefined),
  });
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(surface as never);
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation(done => done(new Blob(['png'])));
  // Makes the character fail to load, so the layout is tested without it. The event waits for a
  // microtask, so listeners added just after src still get it.
  vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (this: HTMLImageElement) {
    queueMicrotask(() => void this.dispatchEvent(new Event('error')));
  });
  vi.spyOn(TestBed.inject(ShareFontLoader), 'ensure').mockResolvedValue();
  URL.createObjectURL = () => 'blob:story';
  const empty = { fullName: 'سارا کریمی', headline: 'تیتر', metrics: [], suggestions: [], days: 30 };
  const { url } = await TestBed.inject(ReportStoryRenderer).generate({ ...empty, ...content });
  expect(url).toBe('blob:story');
  return drawn;
}

test('draws two cards to a line from the right, three lines of headline and three short steps', async () => {
  const texts = await draw({
    headline: 'یک‌دو‌سه‌چهار '.repeat(5),
    metrics: ['الف', 'ب', 'پ'].map(label => ({ label, value: '12.5 روز' })),
    suggestions: ['ن'.repeat(65), 'یک', 'دو', 'سه', 'چهار'],
  });
  const placeOf = (text: string) => texts.find(([drawn]) => drawn === text)?.slice(1, 3);
  // Each word is 13 letters, 780 wide at 60px, and two don't fit into 904. That makes five lines,
  // of which three are kept, 82 apart.
  expect(texts.filter(([text]) => text.startsWith('یک‌دو')).map(([, , y]) => y)).toEqual([480, 562, 644]);
  // The cards begin at 480 + 3 * 82 + 40 = 766, and a label stands 152 lower, at 918. The third
  // metric opens a second row, 218 further down.
  expect([placeOf('الف'), placeOf('ب'), placeOf('پ')]).toEqual([
    [956, 918],
    [490, 918],
    [956, 1136],
  ]);
  expect(texts.filter(([text]) => text === '۱۲.۵ روز')).toHaveLength(3);
  expect([placeOf('یک'), placeOf('دو'), placeOf('سه')].every(Boolean)).toBe(true);
  expect(texts.map(([text]) => text)).toContain('۳۰ روز گذشته');
  // The step of 65 letters is dropped before the first three are taken, so it costs no place, and
  // the fourth short one is left over.
  expect(texts.some(([text]) => text === 'چهار' || text.startsWith('ننن'))).toBe(false);
});

test('leaves out the steps when none is short enough', async () => {
  const texts = (await draw({ suggestions: ['ن'.repeat(65)] })).map(([text]) => text);
  expect(texts).not.toContain('قدم بعدی');
});

test('no text leaves its card or the picture', async () => {
  const long = '۲۸ ساعت و ۵ دقیقه';
  const texts = await draw({
    fullName: 'سیده فاطمه زهرا '.repeat(6),
    metrics: ['زمان مطالعه', 'میانگین'].map(label => ({ label, value: long })),
    suggestions: ['ن'.repeat(60)],
  });
  // Text is aligned right, so x - width is its left end. A right end beyond the middle, 540,
  // belongs to the right card, which starts at 554; the other starts at 88.
  expect(
    texts.filter(([text]) => text === long).map(([, x, , width]) => x - width >= (x > 540 ? 554 : 88)),
  ).toEqual([true, true]);
  expect(texts.filter(([, x, , width]) => x - width < 88)).toEqual([]);
});
