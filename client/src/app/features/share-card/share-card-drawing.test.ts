import { describe, expect, it } from 'vitest';
import { drawShareCard } from './draw-share-card';
import { placeBlocks, type ShareCardData, shareCardLayouts } from './share-card-layout';
import { ellipsize, fitFont, shareCardInitial } from './share-card-text';

const busy: ShareCardData = {
  fullName: 'سارا کریمی',
  username: 'sara',
  avatarUrl: null,
  level: 7,
  levelProgress: 0.4,
  totalXp: 12_345,
  streak: 0,
  todayMinutes: 95,
  totalStudyMinutes: 7_259,
  badges: ['timer', 'book', 'century', 'streak', 'energy', 'gem'].map(icon => ({ icon, name: icon })),
};

/** Every letter is as wide as half the font's size. */
function measuringContext() {
  const written: string[] = [];
  const gradient = { addColorStop: () => undefined };
  const own = {
    font: '10px x',
    // Strips the weight in front, so "800 64px …" is read as 64 and each code point is 32 wide.
    measureText: (text: string) => ({
      width: ([...text].length * parseFloat(own.font.replace(/^\d+ /, ''))) / 2,
    }),
    fillText: (text: string) => void written.push(text),
    createLinearGradient: () => gradient,
    createRadialGradient: () => gradient,
  };
  // Drawing calls that `own` lacks become functions that do nothing. Assignments still reach
  // `own`, so measureText sees the font set last.
  const context = new Proxy(own, {
    get: (target, name): unknown => Reflect.get(target, name) ?? (() => undefined),
  }) as unknown as OffscreenCanvasRenderingContext2D;
  return { context, written };
}

function textsOf(data: Partial<ShareCardData>) {
  const { context, written } = measuringContext();
  const assets = { avatar: null, logo: null, icons: new Map(), site: 'example.com' };
  // The drawing runs in steps, and Array.from takes them all; until then not everything is
  // written.
  Array.from(drawShareCard(context, 'story', { ...busy, ...data }, assets, 1));
  return written;
}

describe('what stands on the card', () => {
  it('shows the figures of a student who has studied', () => {
    // 7259 minutes are 120 full hours and 59 minutes, and the card shows 120. A streak of 0 still
    // appears here.
    expect(textsOf({})).toEqual(
      expect.arrayContaining(['@sara', 'سطح ۷', '۹۵', '۰', '۱۲۰', '۱۲٬۳۴۵', 'example.com']),
    );
  });

  it('invites in place of zeros, whatever was earned', () => {
    // The XP and badges of `busy` stay, yet the label for points must be gone too.
    const texts = textsOf({ totalStudyMinutes: 0, todayMinutes: 0, streak: 0 });
    expect(texts).toContain('همراهم باش!');
    expect(texts).not.toContain('مطالعه امروز');
    expect(texts).not.toContain('امتیاز');
  });

  it('does without a name and a handle', () => {
    const texts = textsOf({ fullName: '', username: '' });
    expect(texts).toContain('کاربر کتاوو');
    expect(texts.some(text => text.startsWith('@'))).toBe(false);
  });
});

it.each([
  ['story', [84, 312, 76.8, 44.2, 58, 207.4, 170, 132, 40], 210, 44.45],
  ['story', [84, 312, 76.8, 58, 199.5, 40], 404.85, 64],
  ['square', [58, 200, 60, 36.4, 58, 143.76, 108, 106, 40], 64, 17.73],
  ['square', [500, 500], 64, 14], // too high: it runs on downward
] as const)('spreads the blocks over a %s %#', (variant, heights, top, gap) => {
  // The first story row has 1480 of room and blocks of 1124.4, so its 8 gaps get 355.6 / 8 =
  // 44.45. In the second, 709.7 / 5 is capped at 64, and half of the 389.7 left over moves the top
  // from 210 to 404.85.
  const placed = placeBlocks(shareCardLayouts[variant], heights);
  expect(placed.top).toBeCloseTo(top, 2);
  expect(placed.gap).toBeCloseTo(gap, 2);
});

it('makes a long name smaller first, and then cuts it', () => {
  const { context } = measuringContext();
  const fit = (text: string) => {
    fitFont(context, text, 940, 800, 64, 0.6);
    return [context.font.split(' ')[1], ellipsize(context, text, 940)];
  };
  expect(fit('ن'.repeat(20))).toEqual(['64px', 'ن'.repeat(20)]);
  // 40 letters fit 940 at a size of 47 or less, and steps of 2 down from 64 reach 46.
  expect(fit('ن'.repeat(40))).toEqual(['46px', 'ن'.repeat(40)]);
  // The floor is 0.6 × 64 = 38.4, so shrinking stops at 38, the first size below it. Letters are
  // then 19 wide and 49 of them fit: 48 and the ellipsis.
  expect(fit('ن'.repeat(90))).toEqual(['38px', `${'ن'.repeat(48)}…`]);
});

it('takes a whole character as the initial', () => {
  // The moon takes two UTF-16 units, so plain indexing would give half of it. A blank name falls
  // back to a fixed letter.
  expect(['  سارا', '🌙ماه', ' '].map(shareCardInitial)).toEqual(['س', '🌙', 'ک']);
});
