/*
 * Draws a report on a canvas of 1080 by 1920 and encodes it as an image with an object address.
 * generate waits for the fonts and the character, then paints from back to front: backdrop,
 * header, headline, metric cards, steps and footer. The headline and the cards return the height
 * at which the next block begins, so short content moves up, while header and footer have fixed
 * places. Texts go through write, which fits them to their width.
 */
import { inject, Injectable } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { roundRect, withStops } from '#app/shared/canvas/canvas-shapes';
import { clip, fit, wrap } from '#app/shared/canvas/canvas-text';
import { encode, loadImage, newSurface } from '#app/shared/canvas/page-canvas';
import { ShareFontLoader } from '#app/shared/canvas/share-font-loader';

const W = 1080;
const H = 1920;
const INK = '#0B1220';
const INK_SOFT = '#94A3B8';
const PAPER = '#F8FAFC';
const ACCENT = '#38BDF8';
const ACCENT_WARM = '#FBBF24';
const CHARACTER = '/Ketavo-Character.png';
const EDGE = 88;
const RIGHT = W - EDGE;
const GAP = 28;
/**
 * Two cards and the gap fill the width between the edges: (1080 - 176 - 28) / 2 = 438.
 */
const CARD = { width: (W - 2 * EDGE - GAP) / 2, height: 190, radius: 32 };
/**
 * In characters. Longer steps are left out, because they would have to shrink too far to fit on
 * one line.
 */
const LONGEST_STEP = 64;

/**
 * Without left and right the text may take the whole width between the edges.
 */
interface TextStyle {
  weight: number;
  size: number;
  color: string;
  left?: number;
  right?: number;
}

export interface StoryContent {
  fullName: string;
  headline: string;
  /** Each value with its unit. */
  metrics: { label: string; value: string }[];
  suggestions: string[];
  days: number;
}

export interface StoryImage {
  blob: Blob;
  /** An object address, which the caller releases. */
  url: string;
  width: number;
  height: number;
}

/** Draws a report as a tall picture to share. */
@Injectable({ providedIn: 'root' })
export class ReportStoryRenderer {
  private readonly fonts = inject(ShareFontLoader);

  async generate(content: StoryContent): Promise<StoryImage> {
    // Must come before any drawing: wrap and fit measure with these fonts, and a canvas doesn't
    // redraw its text when a font arrives later.
    await this.fonts.ensure();
    const character = await loadImage(CHARACTER);
    const context = newSurface(W, H);
    context.direction = 'rtl';
    // With this alignment the x given to fillText is the right end of a text, as write assumes.
    context.textAlign = 'right';
    this.drawBackdrop(context);
    this.drawHeader(context, character);
    // At most three lines, two rows of cards and three steps follow one another from here. The
    // last step then stands at 1410, well above the footer, which begins at 1730; higher limits
    // use up that room.
    let y = this.drawHeadline(context, content.headline, 480);
    y = this.drawMetrics(context, content.metrics, y);
    this.drawSteps(context, content.suggestions, y);
    this.drawFooter(context, content);
    const blob = await encode(context.canvas);
    return { blob, url: URL.createObjectURL(blob), width: W, height: H };
  }

  private drawBackdrop(context: CanvasRenderingContext2D) {
    const paper = context.createLinearGradient(0, 0, W, H);
    context.fillStyle = withStops(paper, [0, INK], [0.55, '#132038'], [1, INK]);
    context.fillRect(0, 0, W, H);
    const glow = (x: number, y: number, radius: number, color: string) => {
      const light = context.createRadialGradient(x, y, 0, x, y, radius);
      context.fillStyle = withStops(light, [0, color], [1, 'rgba(0,0,0,0)']);
      // Filling the whole canvas is harmless, since the gradient is transparent from its radius
      // outwards.
      context.fillRect(0, 0, W, H);
    };
    glow(0.85 * W, 0.14 * H, 420, 'rgba(56, 189, 248, 0.18)');
    glow(0.1 * W, 0.78 * H, 480, 'rgba(251, 191, 36, 0.12)');
  }

  private drawHeader(context: CanvasRenderingContext2D, character: HTMLImageElement | null) {
    // The picture is optional: without it the two texts of the header stand in the same places.
    if (character) {
      const height = 330;
      // Keeps the proportions at a height of 330, so a picture of 400 by 800 becomes 165 wide. One
      // that reports no width is drawn as a square.
      const width = character.naturalWidth
        ? (height * character.naturalWidth) / character.naturalHeight
        : height;
      const [left, top] = [64, 70];
      const [x, y] = [left + width / 2, top + height / 2];
      const light = context.createRadialGradient(x, y, 0, x, y, 0.7 * height);
      context.fillStyle = withStops(light, [0, 'rgba(56, 189, 248, 0.38)'], [1, 'rgba(56, 189, 248, 0)']);
      context.fillRect(left - 99, top - 99, width + 198, height + 198);
      context.drawImage(character, left, top, width, height);
    }
    this.write(context, 'کتاوو', 190, { weight: 800, size: 46, color: ACCENT });
    this.write(context, 'گزارش مطالعه', 240, { weight: 500, size: 30, color: INK_SOFT });
  }

  /** Each block returns where the next one begins. */
  private drawHeadline(context: CanvasRenderingContext2D, headline: string, top: number): number {
    // Set before wrap, which measures with the current font. Weight and size have to match those
    // given to write below, or the lines would break at the wrong width.
    context.font = this.fonts.font(700, 60);
    // Empty lines are removed before the cut, so they don't use up one of the three.
    const lines = wrap(context, headline, W - 2 * EDGE)
      .filter(Boolean)
      .slice(0, 3);
    lines.forEach((line, i) =>
      this.write(context, line, top + i * 82, { weight: 700, size: 60, color: PAPER }),
    );
    return top + lines.length * 82 + 40;
  }

  private drawMetrics(
    context: CanvasRenderingContext2D,
    metrics: StoryContent['metrics'],
    top: number,
  ): number {
    const shown = metrics.slice(0, 4);
    // Without metrics the steps move up to where the cards would have been.
    if (!shown.length) return top;
    const step = CARD.height + GAP;
    shown.forEach(({ label, value }, i) => {
      // Reading goes from the right, so even indexes take the right column, at 554, and odd ones
      // the left, at 88.
      const x = i % 2 ? EDGE : EDGE + CARD.width + GAP;
      const y = top + Math.floor(i / 2) * step;
      roundRect(context, x, y, CARD.width, CARD.height, CARD.radius);
      context.fillStyle = 'rgba(248, 250, 252, 0.06)';
      context.fill();
      context.strokeStyle = 'rgba(248, 250, 252, 0.12)';
      context.lineWidth = 2;
      context.stroke();
      const box = { left: x + 36, right: x + CARD.width - 36 };
      this.write(context, toPersianDigits(value), y + 106, { weight: 800, size: 62, color: PAPER, ...box });
      this.write(context, label, y + 152, { weight: 500, size: 30, color: INK_SOFT, ...box });
    });
    // An odd card still takes a whole row: three cards from 766 end at 766 + 2 * 218 + 30 = 1232.
    return top + Math.ceil(shown.length / 2) * step + 30;
  }

  private drawSteps(context: CanvasRenderingContext2D, suggestions: string[], top: number) {
    // Filters before it cuts, so a long step makes room for a later short one. With none left the
    // heading is left out too.
    const steps = suggestions.filter(({ length }) => length <= LONGEST_STEP).slice(0, 3);
    if (!steps.length) return;
    this.write(context, 'قدم بعدی', top, { weight: 700, size: 34, color: ACCENT_WARM });
    steps.forEach((step, i) => {
      const y = top + 62 + i * 58;
      this.write(context, '•', y, { weight: 500, size: 36, color: ACCENT });
      // The right end moves 34 inwards to clear the bullet, and the width that write may use
      // shrinks with it.
      this.write(context, step, y, { weight: 500, size: 36, color: PAPER, right: RIGHT - 34 });
    });
  }

  private drawFooter(context: CanvasRenderingContext2D, { fullName, days }: StoryContent) {
    // Measured from the bottom, so the footer stays put however high the blocks above are. The
    // name is clipped first, since shrinking alone would make a very long one tiny.
    this.write(context, clip(fullName, 40), H - 190, { weight: 600, size: 34, color: PAPER });
    const period = toPersianDigits(`${days} روز گذشته`);
    this.write(context, period, H - 142, { weight: 400, size: 28, color: INK_SOFT });
    this.write(context, 'ساخته‌شده با تاویک AI', H - 84, { weight: 600, size: 30, color: ACCENT });
  }

  /** As much smaller as the text needs to fit between left and right. */
  private write(
    context: CanvasRenderingContext2D,
    text: string,
    baseline: number,
    { weight, size, color, left = EDGE, right = RIGHT }: TextStyle,
  ) {
    // No font is set here: fit has to leave the context with the one that it has chosen, before
    // fillText draws.
    fit(context, text, right - left, weight, size);
    context.fillStyle = color;
    context.fillText(text, right, baseline);
  }
}
