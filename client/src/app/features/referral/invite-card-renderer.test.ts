/*
 * Checks the invite card without a real canvas: a fake context notes the texts and pictures that
 * are drawn, and the tests read the notes back from one shared record. Picture loading, PNG
 * encoding and blob addresses are replaced before each test, so that loading ends by itself and a
 * chosen address can fail. The expected positions follow from the numbers in the layout tables,
 * and the text helpers are checked with letters of known width.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { InviteCardData } from '#contract/referral';
import { clip, fit, wrap } from '#app/shared/canvas/canvas-text';
import type { InviteCardFormat } from './invite-card-layout';
import { InviteCardRenderer } from './invite-card-renderer';

interface Drawn {
  texts: string[];
  /** The height and lower edge of the character. */
  character?: { height: number; feet: number };
  qr: boolean;
}

let drawn: Drawn;

/** Every letter is half as wide as it is high. */
function fakeContext(): CanvasRenderingContext2D {
  const gradient = { addColorStop: () => undefined };
  // All surfaces of a test share this one object. The proxy has no set trap, so an assigned font
  // lands here, where measureText reads it: five letters at 20px are 50 wide.
  const context = {
    canvas: document.createElement('canvas'),
    font: '',
    measureText: (text: string) => ({ width: (text.length * size(context.font)) / 2 }),
    fillText: (text: string) => void drawn.texts.push(text),
    drawImage: (picture: HTMLElement, _x: number, y: number, _w?: number, height = 0) => {
      // Surfaces that are drawn onto the card, such as the ticket's paper, are canvases and do not
      // count. If the character is drawn more than once, the last call is kept.
      if (!(picture instanceof HTMLImageElement)) return;
      if (picture.src.startsWith('blob:')) drawn.qr = true;
      else drawn.character = { height, feet: y + height };
    },
    createLinearGradient: () => gradient,
    createRadialGradient: () => gradient,
  };
  const nothing = () => undefined;
  return new Proxy(context, {
    get: (target, name) => (name in target ? (Reflect.get(target, name) as unknown) : nothing),
  }) as unknown as CanvasRenderingContext2D;
}
const size = (font: string) => Number(/([\d.]+)px/.exec(font)?.[1]);

beforeEach(() => {
  drawn = { texts: [], qr: false };
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(fakeContext());
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation(done => done(new Blob(['png'])));
  vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (
    this: HTMLImageElement,
    src,
  ) {
    // The real setter is replaced, so the attribute has to hold the address that drawImage reads
    // back.
    this.setAttribute('src', src);
    queueMicrotask(() => void this.dispatchEvent(new Event(src.includes('broken') ? 'error' : 'load')));
  });
  // An empty blob gets an address that fails to load.
  URL.createObjectURL = blob => ((blob as Blob).size ? 'blob:qr' : 'blob:broken');
  URL.revokeObjectURL = () => undefined;
});
afterEach(() => vi.restoreAllMocks());

const own = { code: 'K7M4PQ', link: 'https://example.com/i/K7M4PQ' };
const qr = new Blob(['qr']);
const render = (format: InviteCardFormat, data: InviteCardData, picture: Blob | null = qr) =>
  TestBed.inject(InviteCardRenderer).render(format, data, picture);

const long = { ...own, name: 'سارا', rank: '۷', hours: '۳۱۲', reward: 'ک'.repeat(60) + ' ' + 'ک'.repeat(60) };

// The last figure is the ticket's top plus 0.9 of its padding. In a story the footer starts at
// 1920 - 96 - 30 = 1794, and the ticket is 381.6 high and stands 38.4 above it, which puts its top
// at 1374.
it.each([
  ['story', { ...own, name: 'سارا' }, 640, 1374 + 43.2],
  ['post', { ...own, name: 'سارا' }, 400, 887.72 + 37.8],
  ['square', { ...own, name: 'سارا' }, 290, 661.64 + 34.2],
] as const)('the character of a %s stands behind the ticket', async (format, data, height, feet) => {
  await render(format, data);
  expect(drawn.character?.height).toBeCloseTo(height);
  expect(drawn.character?.feet).toBeCloseTo(feet);
});

it('the character makes room for what else is told', async () => {
  // Two lines of reward and the row of figures leave about 272 pixels, still above the 170 under
  // which no character is drawn.
  await render('square', long);
  expect(drawn.character?.height).toBeLessThan(290);
});

it('tells only what is there', async () => {
  await render('post', { ...own, name: '', rank: 0, hours: '۳۱۲' }, new Blob());
  const { texts, qr } = drawn;
  expect(qr).toBe(false);
  expect(texts).toContain('ساعت مطالعه');
  for (const absent of ['دعوتت کرده', 'رتبه', 'کد رو اسکن کن یا لینک رو بزن']) {
    expect(texts).not.toContain(absent);
  }
});

it('fails when nothing can be drawn or encoded', async () => {
  vi.mocked(HTMLCanvasElement.prototype.toBlob).mockImplementation(done => done(null));
  await expect(render('post', own)).rejects.toThrow('encode-failed');
  vi.mocked(HTMLCanvasElement.prototype.getContext).mockReturnValue(null);
  await expect(render('post', own)).rejects.toThrow('canvas-unavailable');
});

it('fits texts by lines, by size and by length', () => {
  const context = fakeContext();
  context.font = '20px x';
  expect(wrap(context, ' یک  دو\nسه ', 50)).toEqual(['یک دو', 'سه']);
  expect(wrap(context, 'بلندتر از همه', 40)).toEqual(['بلندتر', 'از', 'همه']);
  // At 19.8px nine letters take 89.1 of the 90 pixels. With a single pixel to fill, the size stops
  // at 13.8.
  fit(context, 'ketavo.ir', 90, 600, 25.8);
  expect(size(context.font)).toBeCloseTo(19.8);
  fit(context, 'ketavo.ir', 1, 600, 25.8);
  expect(size(context.font)).toBeCloseTo(13.8);
  expect(clip('ن'.repeat(24), 24)).toBe('ن'.repeat(24));
  expect(clip('ن'.repeat(30), 24)).toBe('ن'.repeat(23) + '…');
});
